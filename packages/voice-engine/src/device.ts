import type { MonoSoundMode } from '@brondal/shared/audio/voice-options.ts'

/** Everything that sounds in the audio thread has one form: left and right in turns, from -1 to 1. */
export const SAMPLE_RATE = 48_000
export const CHANNELS = 2
/** 10 ms. */
export const BLOCK_FRAMES = 480

/**
 * `BLOCK_FRAMES` pairs of samples. A block belongs to the device and is used again for the next one: whoever gets it
 * may change it, and keeps a copy of what it needs later.
 */
export type Block = Float32Array

/** False when something in it is no number. A filter that remembers it would never yield a sound again. */
export function isSound(block: Readonly<Block>): boolean {
  let sum = 0
  for (const sample of block) sum += sample
  return Number.isFinite(sum)
}

export type AudioDevice = {
  /** By which people's choices are stored, such as "ma-pulse-out:" with the name of the endpoint. */
  id: string
  name: string
  /** Such as "PulseAudio". */
  driver: string
  isDefault: boolean
  /** It can be open only once: a sound card itself, with no sound server between. */
  isExclusive?: boolean
}
export type AudioDevices = {
  inputs: AudioDevice[]
  outputs: AudioDevice[]
  /** There is no microphone, and whoever records all the same gets what the speakers play. */
  recordsSpeakers?: boolean
}

/** An open device. It is at rest until it is started, and may be started again after a stop. */
export type Stream = {
  /** As its device. */
  isExclusive?: boolean
  start(): Promise<void>
  /** Lets others have the device, where the system wants that. No block comes after it. */
  stop(): void
  close(): void
}

/**
 * Puts the next sound into a silent block. Where mono voices are played by speakers of their own, there is a second block
 * for them.
 */
export type Fill = (block: Block, voices?: Block) => void

/** Why a device does not open while another program holds it. */
export const DEVICE_BUSY = 'Device unavailable'

/** The sound system of one backend. It lives in the audio thread and never holds it up for more than 10 ms. */
export type SoundSystem = {
  /**
   * Calls `hear` with each block of the microphone, and `lost` once when the device has gone. Fails with the system's
   * own words, or with `DEVICE_BUSY`.
   */
  openInput(id: string, hear: (block: Block) => void, lost: (reason: string) => void): Promise<Stream>
  /** Calls `fill` whenever the speakers need a block. Where there are only two, `monoSound` changes nothing. */
  openOutput(
    id: string,
    fill: Fill,
    lost: (reason: string) => void,
    monoSound?: MonoSoundMode,
  ): Promise<Stream>
  /** Closes its streams as well. */
  close(): Promise<void>
}

/**
 * Each backend is a module of `devices/` that exports such a function as `openSoundSystem`. It tells the devices at
 * once and after every change. Without a sound server it tells that there are none, and keeps looking.
 */
export type OpenSoundSystem = (devicesChanged: (devices: AudioDevices) => void) => SoundSystem
