import { isDeepStrictEqual } from 'node:util'
import { type Block, isSound } from '../device.ts'
import type { Microphone, SoundCore } from '../sound.ts'
import { createEchoCanceller } from './echo-canceller.ts'
import { createGate } from './gate.ts'
import { createLevelMeter } from './level-meter.ts'
import { without } from './listeners.ts'
import { shorten } from './shorten.ts'
import { createSpeech } from './speech.ts'
import { createSpeechFilters } from './speech-filters.ts'

/** What people say, from their microphone to those who are to hear it. */
export function createMicrophone(core: SoundCore) {
  const echoCanceller = createEchoCanceller(core)
  const filters = createSpeechFilters()
  const gate = createGate()
  const speech = createSpeech(core)
  let volume = 1
  const meter = createLevelMeter(core, () => volume)
  let running: AbortController | null = null
  /** The next block was heard before the gate opened. */
  let isOld = false
  const sayBefore = (block: Block, index: number, { length }: Block[]) =>
    speech.add(block, gate.listeners()!, length - index)

  return {
    start_level_meter: meter.start_level_meter,
    stop_level_meter: meter.stop_level_meter,
    set_encoder_codec: speech.setCodec,
    set_speech_size: speech.setSize,

    configure_microphone(settings) {
      volume = settings.volume
      echoCanceller.setEnabled(settings.echoCancellation)
      filters.configure(settings)
    },

    async open_gate(opening, linesRead) {
      const last = gate.listeners()?.audience
      if (!gate.open(opening, linesRead)) return
      if (!isDeepStrictEqual(last, gate.listeners()?.audience)) {
        filters.forget()
        isOld = echoCanceller.isLate()
      }
      running ??= new AbortController()
      const { signal } = running
      try {
        await core.runMicrophone(signal)
      } catch (error) {
        // Closed meanwhile, it needs none.
        if (!signal.aborted) throw error
      }
    },

    close_gate(closing) {
      gate.close(closing)
      running?.abort()
      running = null
      // A sound for others goes on.
      if (!core.transmitted) speech.end()
    },

    left(clientId, line) {
      gate.left(clientId, line)
      const sound = core.transmitted
      if (sound) sound.audience = without(sound.audience, (id) => id === clientId)
    },
    /** For another server, whose client ids are other people. Nothing of the last one's may end there. */
    forgetLeavings() {
      gate.forgetLeavings()
      speech.end()
      speech.setSize(1)
    },

    hear(block) {
      // Other programs may stand between the microphone and us.
      if (!isSound(block)) block.fill(0)
      meter.hear(block)
      echoCanceller.process(block)
      amplify(block, volume)
      for (const tap of core.taps) tap.hearMicrophone?.(block)

      if (isOld) block.fill(0)
      isOld = false

      const sound = core.transmitted
      const isSpeech = gate.listeners() !== null && filters.process(block)
      // Beside a sound, speech has gone on all the time.
      if (isSpeech && !sound) shorten(filters.runUp.blocks()).forEach(sayBefore)
      if (isSpeech || sound) filters.runUp.forget()
      const isSpoken = isSpeech && !sound?.muteMic
      if (!isSpoken) block.fill(0)
      if (sound && !sound.source.mix(block)) core.transmitted = null
      const listeners = gate.listeners() ?? sound
      if (listeners && (isSpoken || sound)) speech.add(block, listeners)
      else speech.end()
    },
  } satisfies Microphone & { forgetLeavings(): void }
}

function amplify(block: Block, volume: number): void {
  if (volume === 1) return
  for (let at = 0; at < block.length; at += 1) block[at] = Math.max(-1, Math.min(1, block[at]! * volume))
}
