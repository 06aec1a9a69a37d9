import { addInTime } from './in-time.ts'
import { invokedBy, tell } from './notify.ts'
import type { Channel, Client } from './world.ts'

const MOST_MESSAGES_KEPT = 100
/** With each line, all of a conversation is written down, so what one person can fill it with has to stay small. */
const MOST_CHARACTERS_KEPT = 100_000

/** To everybody who is there, and to the client itself, which may be elsewhere. */
export function sayInChannel(channel: Channel, client: Client, msg: string): void {
  const timestamp = keepMessage(channel, client, msg)
  const place = { targetmode: 2, target: channel.id, cid: channel.id }
  const listeners = new Set([client, ...channel.clients])
  tell(listeners, 'notifytextmessage', { ...place, msg, ...invokedBy(client), timestamp })
}

/** Returns the message's time, by which it can be deleted: no two in a conversation have the same. */
export function keepMessage(channel: Channel, { person, properties }: Client, text: string): number {
  const message = { senderName: properties.client_nickname!, senderUid: person.uid, text }
  const messages = addInTime(channel.messages, message).slice(-MOST_MESSAGES_KEPT)
  const { timestamp } = messages.at(-1)!
  let characters = messages.reduce((sum, kept) => sum + kept.text.length, 0)
  while (characters > MOST_CHARACTERS_KEPT) characters -= messages.shift()!.text.length
  channel.messages = messages
  return timestamp
}
