import { isDeepStrictEqual } from 'node:util'
import type { Block } from '../device.ts'
import type { SoundCore } from '../sound.ts'
import { createSpeechEncoder, type SpeechCodec } from './encoder.ts'
import { isForNobody, type Listeners } from './listeners.ts'

const BLOCK_MS = 10
const FRAME_MS = 20
/** A microphone that gives nothing for as long says nothing. */
const SILENT_AFTER_MS = 200

/** Sends what is said, in runs: each goes from a first frame to the pause after the last one. */
export function createSpeech(core: Pick<SoundCore, 'now' | 'news' | 'say'>) {
  let codec: SpeechCodec = 4
  let bitrate = 48_000
  let size = 1
  let run: Run | null = null
  /** Goes on through pauses, so that they keep their length. */
  let count = 0
  let lastFrameAt = core.now()

  function begin(listeners: Listeners, heardAt: number): Run {
    count += Math.max(1, Math.round((heardAt - BLOCK_MS - lastFrameAt) / FRAME_MS))
    const check = setInterval(() => {
      if (core.now() - lastFrameAt > SILENT_AFTER_MS) end()
    }, SILENT_AFTER_MS)
    core.news.own_talking(true)
    // A new encoder knows nothing of what others were told.
    const encoder = createSpeechEncoder(codec, bitrate)
    encoder.setSize(size)
    return { listeners, codec, encoder, isHeard: false, check: check.unref() }
  }

  function say({ codec, listeners: { audience } }: Run, data: Uint8Array): void {
    core.say({ codec, count: count & 0xffff, data, audience })
  }

  function end(): void {
    if (!run) return
    clearInterval(run.check)
    run.encoder.close()
    if (run.isHeard && !isForNobody(run.listeners)) say(run, new Uint8Array())
    run = null
    core.news.own_talking(false)
  }

  return {
    end,

    /** With a word comes what was heard just before it. */
    add(block: Readonly<Block>, listeners: Listeners, blocksAgo = 0): void {
      const heardAt = core.now() - blocksAgo * BLOCK_MS
      const isForOthers = run && !isDeepStrictEqual(run.listeners.audience, listeners.audience)
      if (isForOthers || isForNobody(listeners)) end()
      if (isForNobody(listeners)) return
      run ??= begin(listeners, heardAt)
      run.listeners = listeners
      const packet = run.encoder.encode(block)
      if (!packet) return
      say(run, packet)
      run.isHeard = true
      count += 1
      lastFrameAt = heardAt
    },

    setCodec(to: SpeechCodec, bits: number): void {
      if (to !== codec || bits !== bitrate) end()
      codec = to
      bitrate = bits
    },

    /** As a share of the usual one. */
    setSize(to: number): void {
      size = to
      run?.encoder.setSize(to)
    },
  }
}

type Run = {
  listeners: Listeners
  codec: SpeechCodec
  encoder: ReturnType<typeof createSpeechEncoder>
  /** Whether a frame is complete: only then there is something to end. */
  isHeard: boolean
  check: NodeJS.Timeout
}
