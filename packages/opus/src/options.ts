import {
  validateBandwidth,
  validateCodecOptions,
  validateEncodeFrameSize,
  validateMaxFrameSize,
  validatePositiveInteger,
} from './checks.ts'
import { Application, type Bandwidth, Bitrate, Signal } from './constants.ts'
import {
  DEFAULT_FRAME_DURATION_MS,
  DEFAULT_SAMPLE_RATE,
  MAX_PACKET_DURATION_MS,
  samplesForDuration,
} from './durations.ts'

const DEFAULT_CHANNELS = 2
const DEFAULT_BITRATE = 64_000

export type EncoderOptions = {
  sampleRate?: number
  channels?: number
  /** Samples of one channel in each packet. */
  frameSize?: number
  application?: Application
  /** In bits per second. */
  bitrate?: number | 'auto' | 'max'
  /** 0 to 10. */
  complexity?: number
  /** Sends hardly anything during silence. */
  dtx?: boolean
  /** Each packet tells a little about the one before, in case that gets lost. */
  fec?: boolean
  packetLossPercent?: number
  signal?: Signal
  maxBandwidth?: Bandwidth
  vbr?: boolean
  vbrConstraint?: boolean
}

export type DecoderOptions = {
  sampleRate?: number
  channels?: number
  /** The longest packet that can be decoded, in samples of one channel. */
  maxFrameSize?: number
}

/** Complexity, loss and signal are checked by the setters that apply them. */
export function normalizeEncoderOptions(options: EncoderOptions) {
  const { sampleRate = DEFAULT_SAMPLE_RATE, channels = DEFAULT_CHANNELS } = options
  validateCodecOptions({ sampleRate, channels })
  const { frameSize = samplesForDuration(sampleRate, DEFAULT_FRAME_DURATION_MS) } = options
  validateEncodeFrameSize(frameSize, sampleRate)
  if (options.maxBandwidth !== undefined) validateBandwidth(options.maxBandwidth)
  return {
    ...options,
    sampleRate,
    channels,
    frameSize,
    application: options.application ?? Application.Audio,
    bitrate: normalizeBitrate(options.bitrate ?? DEFAULT_BITRATE),
    complexity: options.complexity ?? 10,
    dtx: options.dtx ?? false,
    fec: options.fec ?? false,
    packetLossPercent: options.packetLossPercent ?? 0,
    signal: options.signal ?? Signal.Auto,
  }
}

export function normalizeDecoderOptions(options: DecoderOptions) {
  const { sampleRate = DEFAULT_SAMPLE_RATE, channels = DEFAULT_CHANNELS } = options
  validateCodecOptions({ sampleRate, channels })
  const { maxFrameSize = samplesForDuration(sampleRate, MAX_PACKET_DURATION_MS) } = options
  validateMaxFrameSize(maxFrameSize, sampleRate)
  return { sampleRate, channels, maxFrameSize }
}

export function normalizeBitrate(bitrate: number | 'auto' | 'max'): number {
  if (bitrate === 'auto') return Bitrate.Auto
  if (bitrate === 'max') return Bitrate.Max
  if (bitrate !== Bitrate.Auto && bitrate !== Bitrate.Max) validatePositiveInteger('bitrate', bitrate)
  return bitrate
}
