import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Media } from '../video/messages.ts'
import { wholeNumber } from '../world/values.ts'
import {
  broadcastOf,
  broadcastRows,
  endBroadcast,
  interruptVideo,
  share,
  stopWatching,
  watch,
} from '../world/video/broadcasts.ts'
import { missingToShare, mostBitrate } from '../world/video/rights.ts'
import type { Broadcast, Client, World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const HIGHEST_SSRC = 2 ** 32 - 1

/** Cameras and screens. */
export const video: Commands = {
  /** The page offers, the relay answers. It has nothing to offer by itself: see page.ts. */
  rtcsessiondescribe: async ({ world, client, row, reply }) => {
    if (row.mode !== 'offer') throw new Refusal('invalidParameter', { extra: 'mode' })
    const answer = await world.relay.describe(client.id, row.sdp ?? '', client.reaches)
    if (typeof answer === 'string') throw new Refusal(answer)
    reply({ mode: 'answer', sdp: answer.sdp }, 'notifyrtcsessiondescription')
  },

  /** Pages always reach the server, which learns from that where they are. Nobody can send it anywhere else. */
  rtcicecandidate: () => {},

  rtcsessionreset: ({ world, client }) => interruptVideo(world, client),

  /** Without an SSRC it ends. */
  broadcastvideo: async ({ world, client, row }) => {
    const media = mediaNamed(row.type)
    const ssrc = wholeNumber(row.ssrc, 0, HIGHEST_SSRC)
    if (ssrc === 0) {
      const running = broadcastOf(world, client, media)
      if (running) endBroadcast(world, running)
      return
    }
    // Cameras come into view by themselves, and nobody hears their sound: it would only fill weak lines.
    const soundSsrc = media === 3 ? wholeNumber(row.audio_ssrc ?? '0', 0, HIGHEST_SSRC) : 0
    await share(world, client, media, { ssrc, soundSsrc, bitrate: bitrateFor(world, client, media, row) })
  },

  broadcastvideoconfigure: async ({ world, client, row }) => {
    const media = mediaNamed(row.bt)
    const running = broadcastOf(world, client, media)
    if (!running) throw new Refusal('noSuchBroadcast')
    const bitrate = bitrateFor(world, client, media, row)
    await share(world, client, media, { ...running.stream, bitrate })
  },

  broadcastvideojoin: (ask) => watch(ask.world, ask.client, broadcastNamed(ask)),
  broadcastvideoleave: (ask) => stopWatching(ask.world, ask.client, broadcastNamed(ask)),

  requeststreaminfo: ({ world, client, reply }) =>
    reply(broadcastRows(world, client.channel), 'notifybroadcastvideo'),
}

function mediaNamed(type: string | undefined): Media {
  return wholeNumber(type, 0, 1) === 0 ? 2 : 3
}

/** 0 wants as much as there may be. */
function bitrateFor(world: World, client: Client, media: Media, { broadcast_bitrate_max }: Row): number {
  const bitrate = wholeNumber(broadcast_bitrate_max ?? '0') || mostBitrate(world, client)
  const permission = missingToShare(world, client, media, bitrate)
  if (permission) throw new Refusal('missingPermission', { permission })
  return bitrate
}

/** Only what the people around somebody share. */
function broadcastNamed({ world, client, row }: Ask): Broadcast {
  const broadcast = world.broadcasts.get(wholeNumber(row.bid))
  const isHere = broadcast?.channel === client.channel && broadcast.media === mediaNamed(row.bt)
  if (!isHere) throw new Refusal('noSuchBroadcast')
  return broadcast
}
