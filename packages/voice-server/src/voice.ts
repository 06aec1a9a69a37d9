import { Refusal } from './errors.ts'
import { Frame, frame } from './link/link.ts'
import { tell } from './notify.ts'
import { permissionOf, reaches } from './world/permissions.ts'
import type { Client, World } from './world/world.ts'

const MOST_BYTES = 4096
const MOST_FRAMES_PER_SECOND = 250
const MOST_WHISPER_TARGETS = 200
const NO_TARGETS_NEWS_EVERY_MS = 1000

/** Passes on what one client says. What it said is the codec and the encoded speech. */
export type Speaker = { speak(said: Buffer): void; whisper(body: Buffer): void }

export function createSpeaker(world: World, speaker: Client): Speaker {
  let second = 0
  let framesThisSecond = 0
  let toldNoTargetsAt = Number.NEGATIVE_INFINITY

  return {
    speak(said) {
      if (!isHeard(said) || !mayTalk(speaker)) return
      speaker.lastActiveAt = Date.now()
      pass(Frame.voice, speaker, said, speaker.channel.clients)
    },

    whisper(body) {
      if (!isHeard(body) || body.length < 4) return
      const clientCount = body.readUInt16BE(0)
      const count = clientCount + body.readUInt16BE(2)
      const said = body.subarray(4 + 4 * count)
      if (count > MOST_WHISPER_TARGETS || said.length === 0) return
      const ids = Array.from({ length: count }, (_, position) => body.readUInt32BE(4 + 4 * position))
      const listeners = whisperListeners(world, speaker, ids.slice(0, clientCount), ids.slice(clientCount))
      pass(Frame.whisper, speaker, said, listeners)
      if (listeners.size === 0 && performance.now() - toldNoTargetsAt > NO_TARGETS_NEWS_EVERY_MS) {
        toldNoTargetsAt = performance.now()
        tell([speaker], 'error', new Refusal('noWhisperTargets').row)
      }
    },
  }

  function isHeard(body: Buffer): boolean {
    // Who was thrown out is still connected for a moment.
    if (!world.clients.has(speaker.id)) return false
    const now = Math.floor(performance.now() / 1000)
    framesThisSecond = now === second ? framesThisSecond + 1 : 1
    second = now
    return body.length > 0 && body.length <= MOST_BYTES && framesThisSecond <= MOST_FRAMES_PER_SECOND
  }
}

function mayTalk({ channel, properties }: Client): boolean {
  const needed = Number(channel.properties.channel_needed_talk_power)
  return properties.client_is_talker === '1' || Number(properties.client_talk_power) >= needed
}

function whisperListeners(
  world: World,
  speaker: Client,
  clientIds: number[],
  channelIds: number[],
): Set<Client> {
  const targets = [
    ...clientIds.map((id) => world.clients.get(id)),
    ...channelIds.flatMap((id) => [...(world.channels.get(id)?.clients ?? [])]),
  ]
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
  return new Set(targets.filter(canHear))
}

function pass(type: number, speaker: Client, said: Buffer, listeners: Iterable<Client>): void {
  const from = Buffer.alloc(4)
  from.writeUInt32BE(speaker.id)
  const whole = frame(type, from, said)
  for (const listener of listeners) if (listener !== speaker) listener.link?.sendVoice(whole)
}
