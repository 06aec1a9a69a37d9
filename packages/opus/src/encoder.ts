/*
 * Turns frames of sound into Opus packets through a CodecState, which owns libopus's encoder and
 * the memory for sound and packets. The constructor creates the encoder and then applies the
 * options through the same setters that callers use later. encode and encodeFloat check the length
 * of a frame and leave the copying in and out to #pack. The encoder carries its state from frame
 * to frame, so the frames of a stream must go in in their order. After free, encoding, setters and
 * queries throw.
 */
import {
  ensure,
  validateBandwidth,
  validateEncodeFrameSize,
  validatePositiveInteger,
  validateRange,
  validateSignal,
} from './checks.ts'
import { CodecState } from './codec-state.ts'
import { type Bandwidth, ENCODER_INTEGER_CTL_REQUESTS, EncoderCtl, type Signal } from './constants.ts'
import { loadOpus, type OpusModule } from './module.ts'
import { type EncoderOptions, normalizeBitrate, normalizeEncoderOptions } from './options.ts'

const DEFAULT_MAX_PACKET_BYTES = 4000
/** What libopus can be asked. */
const Query = { Bitrate: 4003, Lookahead: 4027, InDtx: 4049 }

/**
 * What is left out falls back to the encoder's own frame size and to 4000 bytes.
 */
type EncodeOptions = { frameSize?: number; maxPacketBytes?: number }

export async function createEncoder(options: EncoderOptions = {}): Promise<WasmOpusEncoder> {
  return new WasmOpusEncoder(await loadOpus(), options)
}

/** Packs sound into packets. Whoever creates one frees it. */
export class WasmOpusEncoder {
  readonly application: number
  readonly channels: number
  readonly frameSize: number
  readonly sampleRate: number
  readonly #opus: OpusModule
  readonly #state: CodecState

  constructor(opus: OpusModule, options: EncoderOptions) {
    // Throws before any memory is taken if the options are refused.
    const settings = normalizeEncoderOptions(options)
    const { sampleRate, channels, application, frameSize } = settings
    this.application = application
    this.channels = channels
    this.frameSize = frameSize
    this.sampleRate = sampleRate
    this.#opus = opus
    this.#state = new CodecState(opus, 'encoder', (errorAt) =>
      opus.opus_encoder_create(sampleRate, channels, application, errorAt),
    )
    // From here on the encoder holds memory. If a setter throws, the caller gets no object that
    // could be freed, so it has to happen here.
    try {
      this.setBitrate(settings.bitrate)
      this.setComplexity(settings.complexity)
      this.setDtx(settings.dtx)
      this.setFec(settings.fec)
      // Left undefined, this keeps libopus's own default; the same goes for `vbr` and
      // `vbrConstraint`.
      if (settings.maxBandwidth !== undefined) this.setMaxBandwidth(settings.maxBandwidth)
      this.setPacketLossPercent(settings.packetLossPercent)
      this.setSignal(settings.signal)
      if (settings.vbr !== undefined) this.setVbr(settings.vbr)
      if (settings.vbrConstraint !== undefined) this.setVbrConstraint(settings.vbrConstraint)
    } catch (error) {
      this.free()
      throw error
    }
  }

  /** One frame of signed 16-bit samples, left and right in turns. */
  encode(pcm: ArrayBufferView, options: EncodeOptions = {}): Uint8Array {
    // Reading the address first makes a freed encoder say so, before any complaint about sizes.
    const { address } = this.#state
    const frameSize = this.#frameSize(options)
    // Counted in bytes, because any view is accepted: 960 samples of one channel are 1920 bytes,
    // be it in an Int16Array or a Uint8Array.
    const expected = frameSize * this.channels * Int16Array.BYTES_PER_ELEMENT
    ensure(
      pcm.byteLength === expected,
      `PCM frame has ${pcm.byteLength} bytes; expected ${expected} for ${frameSize} samples and ${this.channels} channel(s)`,
    )
    return this.#pack('encode', pcm, options, (pcmAt, packetAt, maxBytes) =>
      this.#opus.opus_encode(address, pcmAt, frameSize, packetAt, maxBytes),
    )
  }

  /** One frame of samples from -1 to 1. */
  encodeFloat(samples: Float32Array, options: EncodeOptions = {}): Uint8Array {
    const { address } = this.#state
    const frameSize = this.#frameSize(options)
    // Counted in values, not bytes: 960 samples in two channels make 1920.
    const expected = frameSize * this.channels
    ensure(
      samples.length === expected,
      `Float32 PCM frame has ${samples.length} samples; expected ${expected} for ${frameSize} samples and ${this.channels} channel(s)`,
    )
    return this.#pack('encodeFloat', samples, options, (pcmAt, packetAt, maxBytes) =>
      this.#opus.opus_encode_float(address, pcmAt, frameSize, packetAt, maxBytes),
    )
  }

  /**
   * One frame after the other, with the same options for each. If one is refused, the packets
   * before it are lost to the caller.
   */
  encodeFrames(frames: readonly ArrayBufferView[], options?: EncodeOptions): Uint8Array[] {
    return frames.map((frame) => this.encode(frame, options))
  }

  encodeFloatFrames(frames: readonly Float32Array[], options?: EncodeOptions): Uint8Array[] {
    return frames.map((frame) => this.encodeFloat(frame, options))
  }

  /** For what has no setter. libopus judges the value. */
  encoderCtl(request: number, value: number): void {
    this.#state.set(request, value, ENCODER_INTEGER_CTL_REQUESTS)
  }

  /**
   * The words become numbers first, since libopus takes nothing else.
   */
  setBitrate(bitrate: number | 'auto' | 'max'): void {
    this.encoderCtl(EncoderCtl.SetBitrate, normalizeBitrate(bitrate))
  }
  setComplexity(complexity: number): void {
    validateRange('complexity', complexity, 0, 10)
    this.encoderCtl(EncoderCtl.SetComplexity, complexity)
  }
  setDtx(isOn: boolean): void {
    // libopus has no booleans in its requests, and CodecState.set refuses what is not an integer.
    this.encoderCtl(EncoderCtl.SetDtx, isOn ? 1 : 0)
  }
  setFec(isOn: boolean): void {
    this.encoderCtl(EncoderCtl.SetInBandFec, isOn ? 1 : 0)
  }
  /**
   * An upper limit: libopus may still choose a narrower band.
   */
  setMaxBandwidth(bandwidth: Bandwidth): void {
    validateBandwidth(bandwidth)
    this.encoderCtl(EncoderCtl.SetMaxBandwidth, bandwidth)
  }
  /**
   * Goes together with setFec: at a loss of 0 libopus adds no data for repair, even with that
   * turned on.
   */
  setPacketLossPercent(percent: number): void {
    validateRange('packetLossPercent', percent, 0, 100)
    this.encoderCtl(EncoderCtl.SetPacketLossPercent, percent)
  }
  setSignal(signal: Signal): void {
    validateSignal(signal)
    this.encoderCtl(EncoderCtl.SetSignal, signal)
  }
  setVbr(isOn: boolean): void {
    this.encoderCtl(EncoderCtl.SetVbr, isOn ? 1 : 0)
  }
  /**
   * Has an effect only while the bitrate is variable.
   */
  setVbrConstraint(isOn: boolean): void {
    this.encoderCtl(EncoderCtl.SetVbrConstraint, isOn ? 1 : 0)
  }

  /**
   * A query needs a place for its answer, which CodecState.get provides; encoderCtl refuses such
   * requests.
   */
  getBitrate = () => this.#state.get(Query.Bitrate, 'getBitrate')
  /** By how many samples the sound comes late. */
  getLookahead = () => this.#state.get(Query.Lookahead, 'getLookahead')
  getInDtx = () => this.#state.get(Query.InDtx, 'getInDtx') !== 0

  /**
   * May be called again: CodecState does nothing the second time.
   */
  free(): void {
    this.#state.free()
  }
  [Symbol.dispose](): void {
    this.free()
  }

  /**
   * Checks the default as well as a size given for one call, so both must be a length that libopus
   * can encode at this sample rate.
   */
  #frameSize({ frameSize = this.frameSize }: EncodeOptions): number {
    validateEncodeFrameSize(frameSize, this.sampleRate)
    return frameSize
  }

  /**
   * The path that both kinds of samples share. `encode` gets the addresses and answers with the
   * number of bytes written or an error code below zero.
   */
  #pack(
    operation: string,
    { buffer, byteOffset, byteLength }: ArrayBufferView,
    { maxPacketBytes = DEFAULT_MAX_PACKET_BYTES }: EncodeOptions,
    encode: (pcmAt: number, packetAt: number, maxBytes: number) => number,
  ): Uint8Array {
    validatePositiveInteger('maxPacketBytes', maxPacketBytes)
    const { pcm, packet } = this.#state
    // Either may let the memory grow, so both come before any look into it.
    const packetAt = packet.ensure(maxPacketBytes)
    // Offset and length matter: a frame may be a part of a larger buffer, and only that part may
    // be copied.
    const pcmAt = pcm.put(new Uint8Array(buffer, byteOffset, byteLength))
    const bytes = this.#state.check(encode(pcmAt, packetAt, maxPacketBytes), operation)
    // Only the bytes written are copied out of the reserved space. Without the copy, the next
    // frame would change a packet that the caller already holds.
    return new Uint8Array(this.#opus.memory.buffer, packetAt, bytes).slice()
  }
}
