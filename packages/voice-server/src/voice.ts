import { createBudget } from './budget.ts'
import { Refusal } from './errors.ts'
import { Frame, frame } from './link/link.ts'
import { tell } from './notify.ts'
import { countPeople } from './world/head-count.ts'
import { permissionOf, reaches } from './world/permissions.ts'
import type { Client, World } from './world/world.ts'

/** Codecs make 50 or 100 frames a second, of 64 kbit together and up to 200 for music. */
const FRAMES_PER_SECOND = 120
const BYTES_PER_SECOND = 32 * 1024
const MOST_WHISPER_TARGETS = 200
const WHISPER_TARGETS_HOLD_MS = 200
const NO_TARGETS_NEWS_EVERY_MS = 1000

/** Passes on what one client says. What it said is the codec and the encoded speech. */
export type Speaker = { speak(said: Buffer): void; whisper(body: Buffer): void }

export function createSpeaker(world: World, speaker: Client): Speaker {
  const frames = createBudget(FRAMES_PER_SECOND, FRAMES_PER_SECOND)
  const bytes = createBudget(BYTES_PER_SECOND, BYTES_PER_SECOND)
  const findListeners = createWhisperAudience(world, speaker)
  let toldNoTargetsAt = Number.NEGATIVE_INFINITY

  return {
    speak(said) {
      if (!mayTalk(world, speaker) || !isHeard(said)) return
      speaker.lastActiveAt = Date.now()
      pass(Frame.voice, speaker, said, speaker.channel.clients)
    },

    whisper(body) {
      if (body.length < 4) return
      const count = body.readUInt16BE(0) + body.readUInt16BE(2)
      const targets = body.subarray(0, 4 + 4 * count)
      const said = body.subarray(targets.length)
      if (count > MOST_WHISPER_TARGETS || !isHeard(said)) return
      const listeners = findListeners(targets)
      if (!listeners) return
      pass(Frame.whisper, speaker, said, listeners)
      if (listeners.size === 0 && performance.now() - toldNoTargetsAt > NO_TARGETS_NEWS_EVERY_MS) {
        toldNoTargetsAt = performance.now()
        tell([speaker], 'error', new Refusal('noWhisperTargets').row)
      }
    },
  }

  function isHeard(said: Buffer): boolean {
    // Who was thrown out is still connected for a moment.
    return said.length > 0 && world.clients.has(speaker.id) && frames.spend() && bytes.spend(said.length)
  }
}

function mayTalk(world: World, { channel, properties }: Client): boolean {
  const crowd = Number(world.properties.virtualserver_min_clients_in_channel_before_forced_silence)
  // Among so many, only those are heard who have any talk power at all.
  const isCrowded = crowd > 0 && countPeople(channel.clients) >= crowd
  const needed = Math.max(Number(channel.properties.channel_needed_talk_power), isCrowded ? 1 : 0)
  return properties.client_is_talker === '1' || Number(properties.client_talk_power) >= needed
}

/**
 * Finds who hears a whisper. That is much to ask for each frame, so an answer holds for a moment, and there is none
 * for somebody who names others with every frame.
 */
function createWhisperAudience(world: World, speaker: Client): (targets: Buffer) => Set<Client> | undefined {
  const questions = createBudget(20, 10)
  let targetsAsked: Buffer = Buffer.alloc(0)
  let askedAt = Number.NEGATIVE_INFINITY
  let listeners = new Set<Client>()

  return (targets) => {
    const now = performance.now()
    if (now - askedAt < WHISPER_TARGETS_HOLD_MS && targets.equals(targetsAsked)) return listeners
    if (!questions.spend()) return undefined
    targetsAsked = targets
    askedAt = now
    listeners = whisperListeners(world, speaker, targets)
    return listeners
  }
}

/** The targets are the number of clients and of channels, then their ids. */
function whisperListeners(world: World, speaker: Client, targets: Buffer): Set<Client> {
  const clientCount = targets.readUInt16BE(0)
  const ids = Array.from({ length: targets.length / 4 - 1 }, (_, position) =>
    targets.readUInt32BE(4 + 4 * position),
  )
  const channelIds = new Set(ids.slice(clientCount))
  const named = new Set([
    ...ids.slice(0, clientCount).map((id) => world.clients.get(id)),
    ...[...channelIds].flatMap((id) => [...(world.channels.get(id)?.clients ?? [])]),
  ])
  const canHear = (target: Client | undefined): target is Client =>
    target !== undefined &&
    target !== speaker &&
    !speaker.hidden.has(target.channel) &&
    reaches(
      world,
      speaker,
      'i_client_whisper_power',
      permissionOf(world, target, 'i_client_needed_whisper_power'),
    )
  return new Set([...named].filter(canHear))
}

function pass(type: number, speaker: Client, said: Buffer, listeners: Iterable<Client>): void {
  const from = Buffer.alloc(4)
  from.writeUInt32BE(speaker.id)
  const whole = frame(type, from, said)
  for (const listener of listeners) if (wantsVoice(listener, speaker)) listener.link?.sendVoice(whole)
}

function wantsVoice(listener: Client, speaker: Client): boolean {
  return listener !== speaker && listener.properties.client_output_muted !== '1'
}

/** What a music bot plays goes to everybody who is with it. */
export function playToChannel(bot: Client, said: Buffer): void {
  pass(Frame.voice, bot, said, bot.channel.clients)
}

export function hasListeners(bot: Client): boolean {
  return bot.channel.clients.values().some((client) => client.link && wantsVoice(client, bot))
}
