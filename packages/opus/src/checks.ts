/*
 * Holds the limits for what callers hand to the codec, and throws a RangeError that names the
 * argument and what it may be. Each validator puts its condition to ensure and returns nothing
 * when the value is fine. Limits on frame sizes depend on the sample rate, so they are worked out
 * from durations on each call.
 */
import { Bandwidth, Signal } from './constants.ts'
import {
  ENCODE_FRAME_DURATIONS_MS,
  MAX_PACKET_DURATION_MS,
  samplesForDuration,
  VALID_SAMPLE_RATES,
} from './durations.ts'

/** Refuses what libopus must not get. */
export function ensure(isFine: boolean, text: string): void {
  if (!isFine) throw new RangeError(text)
}

export function validateCodecOptions({ sampleRate, channels }: { sampleRate: number; channels: number }) {
  ensure(VALID_SAMPLE_RATES.includes(sampleRate), 'sampleRate must be 8000, 12000, 16000, 24000, or 48000')
  ensure(channels === 1 || channels === 2, 'channels must be 1 or 2')
}

/**
 * Refuses NaN, Infinity and fractions; zero and negative numbers pass.
 */
export function validateInteger(name: string, value: number): void {
  ensure(Number.isInteger(value), `${name} must be an integer`)
}

export function validatePositiveInteger(name: string, value: number): void {
  ensure(Number.isInteger(value) && value > 0, `${name} must be a positive integer`)
}

/**
 * Both ends belong to the range: from 0 to 10, 0 and 10 pass and 11 does not.
 */
export function validateRange(name: string, value: number, lowest: number, highest: number): void {
  ensure(
    Number.isInteger(value) && value >= lowest && value <= highest,
    `${name} must be an integer from ${lowest} to ${highest}`,
  )
}

export function validateSignal(signal: number): void {
  ensure(isOneOf(Signal, signal), 'signal must be Signal.Auto, Signal.Voice, or Signal.Music')
}

export function validateBandwidth(bandwidth: number): void {
  ensure(
    isOneOf(Bandwidth, bandwidth),
    'maxBandwidth must be Bandwidth.Narrowband, Bandwidth.Mediumband, Bandwidth.Wideband, Bandwidth.Superwideband, or Bandwidth.Fullband',
  )
}

/**
 * At 8000 Hz the shortest frame, 2.5 ms, is 8 × 2.5 = 20 samples; at 48000 Hz it is 120.
 */
export function validateEncodeFrameSize(frameSize: number, sampleRate: number): void {
  const sizes = ENCODE_FRAME_DURATIONS_MS.map((ms) => samplesForDuration(sampleRate, ms))
  ensure(
    sizes.includes(frameSize),
    `frameSize must be one of ${sizes.join(', ')} samples at ${sampleRate} Hz`,
  )
}

/** Room for what a packet turns out to hold. */
export function validateMaxFrameSize(maxFrameSize: number, sampleRate: number): void {
  // At 48000 Hz this is 48 × 120 = 5760 samples of one channel.
  const longest = samplesForDuration(sampleRate, MAX_PACKET_DURATION_MS)
  ensure(
    Number.isInteger(maxFrameSize) && maxFrameSize >= 1 && maxFrameSize <= longest,
    `maxFrameSize must be an integer from 1 to ${longest} samples at ${sampleRate} Hz`,
  )
}

/** What libopus has to make up must have an exact length. */
export function validateConcealedFrameSize(frameSize: number, sampleRate: number): void {
  const shortest = samplesForDuration(sampleRate, 2.5)
  const longest = samplesForDuration(sampleRate, MAX_PACKET_DURATION_MS)
  // At 48000 Hz 240 passes and 100 does not. Zero leaves no remainder either, so the lower bound
  // has to refuse it. Fractions and NaN fail at the remainder.
  ensure(
    frameSize % shortest === 0 && frameSize >= shortest && frameSize <= longest,
    `frameSize must be a multiple of ${shortest} samples from ${shortest} to ${longest} at ${sampleRate} Hz`,
  )
}

/**
 * Compares with the numbers in the table, not with their names.
 */
const isOneOf = (table: object, value: number) => Object.values(table).includes(value)
