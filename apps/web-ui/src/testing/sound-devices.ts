import { rms } from '@brondal/shared/audio/level-scale.ts'
import { vi } from 'vitest'
import { SAMPLE_RATE } from '../voice/voice-format.ts'
import type { Piece } from '../voice/worklets.ts'

/** Sound that has been planned: when it begins and how long it takes, on the audio clock, and how loud it is. */
type PlayedSound = { at: number; seconds: number; volume: number }
type Microphone = { deviceId: string; isOpen: boolean; hear(samples: Float32Array): void; unplug(): void }

/**
 * What a page has of sound devices, in memory. `clock` is the audio clock in seconds. Microphones open at once, unless the
 * test waits with `openMicrophone`.
 */
export function connectSoundDevices() {
  const clock = { now: 0 }
  const played: PlayedSound[] = []
  const contexts: AudioContext[] = []
  const microphones: Microphone[] = []
  const devices: { kind: MediaDeviceKind; deviceId: string; label: string }[] = []
  const openMicrophone = vi.fn(async (_deviceId: string) => {})

  class Node {
    readonly context: AudioContext
    to: Node | undefined
    readonly gain = { value: 1 }
    constructor(context: AudioContext, { gain = 1 } = {}) {
      this.context = context
      this.gain.value = gain
    }
    connect(to: Node): Node {
      this.to = to
      return to
    }
    disconnect(): void {
      this.to = undefined
    }
    volume(): number {
      return this.gain.value * (this.to?.volume() ?? (this === this.context.destination ? 1 : 0))
    }
  }
  class AudioContext {
    readonly destination: Node = new Node(this)
    readonly audioWorklet = { addModule: async () => {} }
    state = 'running'
    sinkId = ''
    constructor() {
      contexts.push(this)
    }
    get currentTime(): number {
      return clock.now
    }
    async setSinkId(sinkId: string): Promise<void> {
      this.sinkId = sinkId
    }
    async resume(): Promise<void> {}
    async close(): Promise<void> {
      this.state = 'closed'
    }
  }
  class MediaStreamAudioSourceNode extends Node {
    constructor(context: AudioContext, { mediaStream }: { mediaStream: { microphone: Microphone } }) {
      super(context)
      Object.assign(this, mediaStream)
    }
    override connect(to: Node): Node {
      const { microphone } = this as unknown as { microphone: Microphone }
      const { port } = to as AudioWorkletNode
      microphone.hear = (samples) => port.onmessage?.({ data: samples })
      return super.connect(to)
    }
  }
  class AudioWorkletNode extends Node {
    readonly port = {
      onmessage: undefined as ((event: { data: Float32Array }) => void) | undefined,
      postMessage: (pieces: Piece[]) =>
        played.push(
          ...pieces.map(({ samples, startsAtFrame }) => ({
            at: startsAtFrame / SAMPLE_RATE,
            seconds: samples.length / SAMPLE_RATE,
            volume: this.volume() * rms(samples),
          })),
        ),
    }
  }

  async function getUserMedia({ audio }: { audio: MediaTrackConstraints }) {
    const deviceId = (audio.deviceId as ConstrainDOMStringParameters | undefined)?.exact as string | undefined
    await openMicrophone(deviceId ?? '')
    const track = new EventTarget()
    const microphone: Microphone = {
      deviceId: deviceId ?? '',
      isOpen: true,
      hear() {},
      unplug: () => track.dispatchEvent(new Event('ended')),
    }
    microphones.push(microphone)
    Object.assign(track, { stop: () => Object.assign(microphone, { isOpen: false }) })
    return { microphone, getAudioTracks: () => [track] }
  }
  const mediaDevices = Object.assign(new EventTarget(), {
    getUserMedia,
    enumerateDevices: async () => devices,
  })

  const parts = {
    AudioContext,
    AudioWorkletNode,
    MediaStreamAudioSourceNode,
    GainNode: Node,
  }
  for (const [name, part] of Object.entries(parts)) vi.stubGlobal(name, part)
  vi.stubGlobal('navigator', { userAgent: 'Linux', mediaDevices })
  Object.assign(URL, { createObjectURL: () => 'blob:', revokeObjectURL() {} })

  return { clock, played, contexts, microphones, devices, mediaDevices, openMicrophone }
}
