import { Application, Signal } from '@brondal/opus/constants.ts'
import { createEncoder } from '@brondal/opus/encoder.ts'
import { audioLevelPercent, normalizeActivationThreshold, rms } from '@brondal/shared/audio/level-scale.ts'
import { microphone } from '../audio/microphone.ts'
import { createVoiceActivation } from './voice-activation.ts'
import { FRAME_SAMPLES, SAMPLE_RATE } from './voice-format.ts'
import { CAPTURE_PROCESSOR } from './worklets.ts'

const ENCODER = {
  application: Application.Voip,
  signal: Signal.Voice,
  channels: 1,
  sampleRate: SAMPLE_RATE,
  frameSize: FRAME_SAMPLES,
  bitrate: 96_000,
  complexity: 8,
  fec: true,
  packetLossPercent: 5,
  vbr: true,
}

export type CaptureOptions = {
  /** The browser's own id. Empty: the system's default. */
  deviceId: string
  muted?: boolean
  voiceActivation?: boolean
  /** As people chose it, or as older settings hold it. */
  activationThreshold?: number
  /** Hears how loud each frame is, in percent. */
  onLevel?(percent: number): void
  onFrame(packet: Uint8Array): void
  /** The microphone has been unplugged. */
  onLost?(): void
}

/** Turns what the microphone hears into packets. `worklets`: they are loaded. */
export function createCapture(context: AudioContext, worklets: Promise<unknown>) {
  let latest = new AbortController()

  /** Opens one thing after the other. What is open goes with the signal, also when that comes first. */
  async function open(options: CaptureOptions, signal: AbortSignal): Promise<void> {
    const { deviceId, muted = false, voiceActivation = false, onLevel, onFrame, onLost } = options
    const toSpeech = createVoiceActivation(
      voiceActivation ? normalizeActivationThreshold(options.activationThreshold) : 0,
    )
    function keepUntilStopped(release: () => void): void {
      if (signal.aborted) release()
      else signal.addEventListener('abort', release)
    }
    const audio = { ...microphone(deviceId), channelCount: 1, sampleRate: SAMPLE_RATE }
    const stream = await navigator.mediaDevices.getUserMedia({ audio })
    const tracks = stream.getAudioTracks()
    keepUntilStopped(() => {
      for (const track of tracks) track.stop()
    })
    const encoder = await createEncoder(ENCODER)
    keepUntilStopped(encoder.free.bind(encoder))
    await worklets
    if (signal.aborted) return

    function hear({ data: frame }: MessageEvent<Float32Array>): void {
      if (signal.aborted) return
      const level = audioLevelPercent(rms(frame))
      onLevel?.(level)
      if (muted) return
      for (const spoken of toSpeech(frame, level)) onFrame(encoder.encodeFloat(spoken))
    }
    const source = new MediaStreamAudioSourceNode(context, { mediaStream: stream })
    const frames = new AudioWorkletNode(context, CAPTURE_PROCESSOR)
    frames.port.onmessage = hear
    // Only what leads to the speakers runs, if without a sound.
    source
      .connect(frames)
      .connect(new GainNode(context, { gain: 0 }))
      .connect(context.destination)
    keepUntilStopped(() => {
      source.disconnect()
      frames.disconnect()
    })
    for (const track of tracks) track.addEventListener('ended', () => onLost?.(), { signal })
    await context.resume()
  }

  return {
    /** Ends the one before. Fails when the microphone does not open, unless nobody waits for it any more. */
    async startCapture(options: CaptureOptions): Promise<void> {
      latest.abort()
      const start = new AbortController()
      latest = start
      try {
        await open(options, start.signal)
      } catch (error) {
        if (start.signal.aborted) return
        start.abort()
        throw error
      }
    },
    stopCapture: () => latest.abort(),
  }
}
