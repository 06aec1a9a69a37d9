import type { AddressInfo } from 'node:net'
import { Refusal } from './errors.ts'
import { followServer } from './world/heard.ts'
import { tell } from './world/notify.ts'
import { isStranger } from './world/people.ts'
import { passes, permissionOf, reaches } from './world/permissions.ts'
import type { Client, World } from './world/world.ts'

// What the main thread has to do with voice: it says who may hear whom, and brings frames to the streams.

/** Lets people be heard, by datagrams on the port of the streams, too. */
export function openVoice(world: World, place: AddressInfo, log: (text: string) => void): void {
  followServer(world)
  world.voice.open(place, {
    pass_on(frames) {
      for (const { frame, clientIds } of frames) {
        const whole = Buffer.from(frame.buffer)
        for (const id of clientIds) world.clients.get(id)?.link?.sendVoice(whole)
      }
    },
    async find_whisper_listeners(id, targets) {
      const speaker = world.clients.get(id)
      return speaker ? whisperListeners(world, speaker, Buffer.from(targets.buffer)) : []
    },
    whispered_to_nobody(id) {
      const speaker = world.clients.get(id)
      if (speaker) tell([speaker], 'error', new Refusal('noWhisperTargets').row)
    },
    spoke(id) {
      const speaker = world.clients.get(id)
      if (speaker) speaker.lastActiveAt = performance.now()
    },
    measured(lines) {
      for (const { clientId, sent, received, lossShares } of lines) {
        const client = world.clients.get(clientId)
        if (!client?.link) continue
        const { traffic } = client.link
        client.lossShares = lossShares
        if (received.packets > 0) client.link.heardBeside()
        traffic.sent.speech.packets += sent.packets
        traffic.sent.speech.bytes += sent.bytes
        traffic.received.speech.packets += received.packets
        traffic.received.speech.bytes += received.bytes
      }
    },
    logged: log,
  })
}

/** The targets are the number of clients and of channels, then their ids. */
function whisperListeners(world: World, speaker: Client, targets: Buffer): number[] {
  const clientCount = targets.readUInt16BE(0)
  const ids = Array.from({ length: targets.length / 4 - 1 }, (_, position) =>
    targets.readUInt32BE(4 + 4 * position),
  )
  const channelIds = new Set(ids.slice(clientCount))
  const named = new Set([
    ...ids.slice(0, clientCount).map((id) => world.clients.get(id)),
    ...[...channelIds].flatMap((id) => [...(world.channels.get(id)?.clients ?? [])]),
  ])
  const maySee = (target: Client) =>
    target.channel === speaker.channel ||
    (!target.hidden.has(speaker.channel) && passes(world, target, 'subscribe', speaker.channel))
  const canHear = (target: Client | undefined): target is Client =>
    target !== undefined &&
    target !== speaker &&
    !speaker.hidden.has(target.channel) &&
    // Whom people cannot see, they can neither turn off nor report.
    (!isStranger(speaker.person) || maySee(target)) &&
    reaches(
      world,
      speaker,
      'i_client_whisper_power',
      permissionOf(world, target, 'i_client_needed_whisper_power'),
    )
  return [...named].filter(canHear).map(({ id }) => id)
}

export function hasListeners(bot: Client): boolean {
  return bot.channel.clients
    .values()
    .some((client) => client !== bot && client.link && client.properties.client_output_muted !== '1')
}
