import type { Audience } from '@brondal/voice-engine/messages.ts'
import { Frame, frame } from '@brondal/voice-link/link.ts'

// Voice on the wire: the codec, the count and the data. The server puts the speaker's client id in front.

const HEARD_HEAD_BYTES = 7
const STEP_MS = 20
/** Pages send their frames a little late and then several at once. */
const PAUSE_STEPS = 10

type Voice = { codec: number; count: number; data: Uint8Array }

export function voiceFrame({ codec, count, data }: Voice, audience: Audience): Buffer {
  const head = Buffer.of(codec, count >> 8, count & 0xff)
  const speech = Buffer.from(data.buffer, data.byteOffset, data.byteLength)
  return audience === 'channel'
    ? frame(Frame.voice, head, speech)
    : frame(Frame.whisper, listenersOf(audience), head, speech)
}

/** How many clients and channels, then their ids. */
function listenersOf({ clientIds, channelIds }: Exclude<Audience, 'channel'>): Buffer {
  const list = Buffer.alloc(4 + 4 * (clientIds.length + channelIds.length))
  list.writeUInt16BE(clientIds.length, 0)
  list.writeUInt16BE(channelIds.length, 2)
  for (const [position, id] of [...clientIds, ...channelIds].entries())
    list.writeUInt32BE(id, 4 + 4 * position)
  return list
}

/** Undefined for what is no voice. The data is a copy: a part of a buffer would go to another thread with all of it. */
export function readVoice(body: Buffer): (Voice & { clientId: number }) | undefined {
  if (body.length < HEARD_HEAD_BYTES) return undefined
  return {
    clientId: body.readUInt32BE(0),
    codec: body[4]!,
    count: body.readUInt16BE(5),
    data: new Uint8Array(body.subarray(HEARD_HEAD_BYTES)),
  }
}

/** Counts frames that come without a count. After a pause it goes on where the clock is by then. */
export function createFrameCount(now = () => performance.now()): () => number {
  let last = Number.NEGATIVE_INFINITY
  return () => {
    const step = Math.round(now() / STEP_MS)
    last = step - last > PAUSE_STEPS ? step : last + 1
    return last & 0xffff
  }
}
