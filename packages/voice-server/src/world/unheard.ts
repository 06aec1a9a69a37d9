import { makeRoom } from '@brondal/shared/make-room.ts'
import { Refusal } from '../errors.ts'
import type { OfflineMessage } from '../records/offline-message.ts'
import type { Cause } from './client-rows.ts'
import { leaveMessage } from './offline-messages.ts'
import { crowdOf, isStranger } from './people.ts'
import type { Client, Unheard, World } from './world.ts'

// What is said to one person alone, or done with them, stands nowhere else. If their line is dead, it waits for them.

const MOST_KICKS = 500
/** Some never answer, and friends of theirs write without end. */
const MOST_CHARACTERS_KEPT = 100_000
/** Programs try for so long to come back by themselves. */
const COMES_BACK_WITHIN_MS = 300_000
/** In bytes. A long list alone keeps a quarter of it waiting on a slow line, and far too much ends the connection. */
const MOST_UNREAD_FOR_STRANGERS = 1024 * 1024
/** What those messages say that stand for something unheard. */
const wordsLeft = new WeakMap<OfflineMessage, Unheard>()

/**
 * Before somebody writes to one person alone. Strangers wait until that person has read most of what there is. Clients
 * would take a flood for one of their own, and hold back what people say to all others.
 */
export function mustKeepUp({ person }: Client, { link }: Client): void {
  if (isStranger(person) && link && link.backlog > MOST_UNREAD_FOR_STRANGERS) throw new Refusal('noRoomLeft')
}

/** Some words wait for months. Of who has said them, only what shows whose they are stays as long. */
export function keepUntilHeard(client: Client, word: Omit<Unheard, 'at'>): void {
  const { person, address } = word.sender
  const words = [...unheardBy(client), { ...word, sender: { person, address }, at: performance.now() }]
  client.unheard = makeRoom(words, MOST_CHARACTERS_KEPT, ({ sender }) => crowdOf(sender), roomOf)
  client.link?.ask()
}

export function tellAgain(back: Client, ghost: Client): void {
  for (const word of unheardBy(ghost)) repeat(back, word)
  ghost.unheard = []
}

/** Whoever has gone without a word finds it when they come back, as messages. */
export function leaveUnheard(world: World, client: Client): void {
  const full = new Set<string>()
  for (const word of unheardBy(client)) {
    const { sender, text } = word
    if (!text || full.has(crowdOf(sender))) continue
    try {
      const message = leaveMessage(world, sender, client.person, { subject: text.slice(0, 60), text })
      wordsLeft.set(message, word)
    } catch (error) {
      // There is no room for more. To find that out for hundreds of words would hold up everybody.
      if (!(error instanceof Refusal)) throw error
      full.add(crowdOf(sender))
    }
  }
  client.unheard = []
}

/** Whoever is back soon hears it after all, and finds no message. */
export function tellInPlaceOfMessages(world: World, back: Client): void {
  const since = Date.now() - COMES_BACK_WITHIN_MS
  const isMissed = (message: OfflineMessage) =>
    message.recipientUid === back.person.uid && message.createdAt > since && wordsLeft.has(message)
  const missed = world.offlineMessages.filter(isMissed)
  if (missed.length === 0) return
  world.offlineMessages = world.offlineMessages.filter((message) => !isMissed(message))
  for (const message of missed) repeat(back, wordsLeft.get(message)!)
}

/** The line may be dead again. */
function repeat(back: Client, word: Unheard): void {
  word.again(back)
  if (word.text) keepUntilHeard(back, word)
}

export function rememberKick(world: World, client: Client, cause: Cause): void {
  world.unheardKicks = [...world.unheardKicks, { client, cause, at: performance.now() }].slice(-MOST_KICKS)
}

export function forgetKick(world: World, client: Client): void {
  world.unheardKicks = world.unheardKicks.filter((kick) => kick.client !== client)
}

/** Why somebody was thrown out who comes back from the same computer and has not heard of it. */
export function takeUnheardKick(world: World, { person, hwid }: Client): Cause | undefined {
  const since = performance.now() - COMES_BACK_WITHIN_MS
  const kick = world.unheardKicks.find(
    ({ client, at }) => at > since && client.person.uid === person.uid && client.hwid === hwid,
  )
  if (!kick) return undefined
  forgetKick(world, kick.client)
  // Nobody waits for their old line any more.
  kick.client.link?.destroy()
  return kick.cause
}

const roomOf = (words: Unheard[]) => words.reduce((sum, { text = '' }) => sum + text.length + 200, 0)
const unheardBy = ({ link, unheard }: Client) => (link ? unheard.filter(({ at }) => at > link.readUntil) : [])
