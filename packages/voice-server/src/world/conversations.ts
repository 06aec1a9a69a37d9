import { lifetimeOf } from './channel-lifetime.ts'
import { addInTime } from './in-time.ts'
import { invokedBy, tell } from './notify.ts'
import { isStranger, spenderOf } from './people.ts'
import type { Channel, Client, World } from './world.ts'

/** Clients ask for no more, so nobody would read the rest. */
const MOST_MESSAGES_KEPT = 80
/** With each line, all of a conversation is written down, so what one person can fill it with has to stay small. */
const MOST_CHARACTERS_KEPT = 100_000
/** Anybody can make these, one after the other. */
const MOST_IN_TEMPORARY = 30_000
/**
 * Of a house, and of all strangers together: a few lines of anybody would drive out all others. The rest stays with the
 * neighbours, and with those whom the server has given a group.
 */
const LARGEST_SHARE = 0.75
/** All strangers together: friends take longer to write that much, and their questions go together with the answers. */
const SHARED_WITHIN_MS = 30 * 60_000

/** To everybody who is there, and to the client itself, which may be elsewhere. */
export function sayInChannel(world: World, channel: Channel, client: Client, msg: string): void {
  const timestamp = keepMessage(world, channel, client, msg)
  const place = { targetmode: 2, target: channel.id, cid: channel.id }
  const listeners = new Set([client, ...channel.clients])
  tell(listeners, 'notifytextmessage', { ...place, msg, ...invokedBy(client), timestamp })
}

/** Returns the message's time, by which it can be deleted: no two in a conversation have the same. */
export function keepMessage(
  { people }: World,
  channel: Channel,
  { person, properties }: Client,
  text: string,
): number {
  const message = { senderName: properties.client_nickname!, senderUid: person.uid, text }
  const messages = addInTime(channel.messages, message)
  const { timestamp } = messages.at(-1)!
  const isPassing = channel.parent && lifetimeOf(channel) === 'temporary'
  const most = isPassing ? MOST_IN_TEMPORARY : MOST_CHARACTERS_KEPT
  const isTooMuch = (some: typeof messages, share = 1) =>
    some.length > share * MOST_MESSAGES_KEPT || lengthOf(some) > share * most
  const houseOf = (uid: string) => {
    const writer = people.get(uid)
    return writer ? spenderOf({ person: writer, address: writer.lastAddress }) : uid
  }
  while (isTooMuch(messages)) {
    const ofHouse = messages.filter(({ senderUid }) => houseOf(senderUid) === houseOf(person.uid))
    const ofStrangers = messages.filter(({ senderUid }) => isStranger(people.get(senderUid)))
    const lately = ofStrangers.filter((message) => message.timestamp > timestamp - SHARED_WITHIN_MS)
    // The oldest of all that they have written, or friends who are alone would leave yesterday's lines before a gap.
    const crowded = isTooMuch(lately, LARGEST_SHARE) ? ofStrangers : messages
    const [oldest] = isTooMuch(ofHouse, LARGEST_SHARE) ? ofHouse : crowded
    messages.splice(messages.indexOf(oldest!), 1)
  }
  channel.messages = messages
  return timestamp
}

const lengthOf = (messages: { text: string }[]) => messages.reduce((sum, { text }) => sum + text.length, 0)
