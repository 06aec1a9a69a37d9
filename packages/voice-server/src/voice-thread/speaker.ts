import { isNetwork } from '@brondal/serving/networks.ts'
import { type Budget, createBudget, createBudgets } from '@brondal/shared/budget.ts'
import { createLateness } from '@brondal/voice-link/datagrams/lateness.ts'
import { createMemory, type Said } from '@brondal/voice-link/datagrams/line.ts'
import { Frame, frame } from '@brondal/voice-link/link.ts'
import type { Audience, Client, Speaker } from './client.ts'
import { createWhispers } from './whispers.ts'

/** Codecs make 50 or 100 frames a second, of 64 kbit together and up to 200 for music. */
const FRAMES_PER_SECOND = 120
const BYTES_PER_SECOND = 32 * 1024
/** The codec and the count stand in front of the speech. Without any, a frame ends what was said. */
const VOICE_HEAD_BYTES = 3
/**
 * What a channel hears of one crowd, and what all hear of its whispers: as much as eight people say who never stop. Small
 * frames are work, too.
 */
const EARS = { most: 100_000, perSecond: 80_000, leastForFrame: 200 }
/** An end is said again, each time by itself. Whoever talks in short bursts has two a second. */
const ENDS_SAID_AGAIN = { most: 5, perSecond: 2 }
const MOST_WHISPER_TARGETS = 200
const SPOKE_NEWS_EVERY_MS = 1000
/** So late may come what was said just now. */
const USUAL_LATENESS_MS = 100

export const createEars = () => createBudgets(EARS.most, EARS.perSecond)

type Hall = {
  /** By the crowd that speaks, and where. Or by who hears the whispers of strangers. */
  earsOf(speakers: string): Budget
  mayTalk(speaker: Client): boolean
  audienceOf(speaker: Client, saidAt: number): Audience
  /** Fails when the main thread has gone. */
  findWhisperListeners(speaker: Client, targets: Buffer): Promise<ReadonlySet<Client>>
  whisperedToNobody(speaker: Client): void
  /** At most once a second. */
  spoke(speaker: Client): void
  /** `isEnd` is for the frame that nothing follows. */
  pass(said: Said<Audience>, isEnd: boolean): void
}

export function createSpeaker(client: Client, hall: Hall): Speaker {
  const frames = createBudget(FRAMES_PER_SECOND, FRAMES_PER_SECOND)
  const bytes = createBudget(BYTES_PER_SECOND, BYTES_PER_SECOND)
  const ends = createBudget(ENDS_SAID_AGAIN.most, ENDS_SAID_AGAIN.perSecond)
  const latenessOf = createLateness()
  const remember = createMemory<Audience>()
  const whisperTo = createWhispers(client, hall)
  let spokeAt = Number.NEGATIVE_INFINITY

  function pass(type: number, voice: Buffer, audience: Audience, now: number): void {
    const from = Buffer.alloc(4)
    from.writeUInt32BE(client.id)
    const isEnd = voice.length === VOICE_HEAD_BYTES && ends.spend()
    hall.pass(remember(frame(type, from, voice), audience, now), isEnd)
  }

  /** When it was said, or nothing for what counts for nothing. */
  function takeIn(voice: Buffer, where: number | 'whispers', now: number, comesAgain: boolean) {
    if (voice.length < VOICE_HEAD_BYTES) return undefined
    const lateMs = latenessOf(voice.readUInt16BE(1), now)
    if (lateMs === undefined || !frames.spend() || !bytes.spend(voice.length)) return undefined
    const ears = hall.earsOf(`${client.presence.crowd} ${where}`)
    if (!ears.spend(Math.max(voice.length, EARS.leastForFrame))) return undefined
    return comesAgain || lateMs > USUAL_LATENESS_MS ? now - Math.max(0, lateMs) : now
  }

  /** Strangers have as many networks as they like. Of all their whispers, nobody hears more than sixteen people say. */
  function stillHears({ id }: Client, { length }: Buffer): boolean {
    if (!isNetwork(client.presence.crowd)) return true
    return hall.earsOf(`${id}`).spend(Math.max(length, EARS.leastForFrame) / 2)
  }

  return {
    speak(voice, now, comesAgain) {
      if (!hall.mayTalk(client)) return
      const saidAt = takeIn(voice, client.presence.channelId, now, comesAgain)
      if (saidAt === undefined) return
      pass(Frame.voice, voice, hall.audienceOf(client, saidAt), now)
      if (now - spokeAt < SPOKE_NEWS_EVERY_MS) return
      spokeAt = now
      hall.spoke(client)
    },

    whisper(body, now, comesAgain) {
      if (body.length < 4) return
      const count = body.readUInt16BE(0) + body.readUInt16BE(2)
      const targets = body.subarray(0, 4 + 4 * count)
      const voice = body.subarray(targets.length)
      if (count > MOST_WHISPER_TARGETS) return
      const saidAt = takeIn(voice, 'whispers', now, comesAgain)
      if (saidAt === undefined) return
      whisperTo(targets, now, (all) => {
        const listeners = new Set([...all].filter((one) => one.cameAt <= saidAt && stillHears(one, voice)))
        pass(Frame.whisper, voice, { speaker: client, listeners }, now)
      })
    },

    play: (voice, now) => pass(Frame.voice, voice, hall.audienceOf(client, now), now),
  }
}
