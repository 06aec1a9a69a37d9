/*
 * Joins capture and playback on one audio context and presents them as a single engine. All voices
 * run through one master gain, where the overall volume is set. The speakers are opened at once
 * but not waited for: capture gets the promise, and playback awaits it when a voice opens.
 */
import { createDecoder } from '@brondal/opus/decoder.ts'
import { setSink } from '../audio/output-sink.ts'
import { createCapture } from './capture.ts'
import { createPlayback } from './playback.ts'
import { openSpeakers } from './speakers.ts'
import { SAMPLE_RATE } from './voice-format.ts'

export type WebAudioOpusEngine = ReturnType<typeof createWebAudioOpusEngine>

/** Speaks and listens in the page, where no other engine can. Whoever creates it closes it. */
export function createWebAudioOpusEngine() {
  const context = new AudioContext({ sampleRate: SAMPLE_RATE, latencyHint: 'interactive' })
  const master = new GainNode(context)
  master.connect(context.destination)
  const speakers = openSpeakers(context, master)

  const capture = createCapture(context, speakers)
  // Renamed and kept out of the spread: the engine's own close has to stop capture and the context
  // too.
  const { close: closePlayback, ...playback } = createPlayback(async () => ({
    speakers: await speakers,
    decoder: await createDecoder({ channels: 1, sampleRate: SAMPLE_RATE }),
  }))

  return {
    ...capture,
    ...playback,
    setMasterVolume(percent: number): void {
      master.gain.value = percent / 100
    },
    /** The browser's own id. Empty: the system's default. */
    setOutputDevice: (deviceId: string) => setSink(context, deviceId),
    async close(): Promise<void> {
      capture.stopCapture()
      closePlayback()
      await context.close()
    },
  }
}
