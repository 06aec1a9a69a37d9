/*
 * Turns Opus packets into samples through a CodecState, which owns libopus's decoder and the
 * memory for packets and samples. The decoding methods all end in #unpack, which checks the
 * arguments, copies the packet in, calls libopus and copies the samples out. The decoder remembers
 * what came before, so the packets of a stream must go in in their order, with null for one that
 * is lost. After free, decoding and decoderCtl throw.
 */
import { ensure, validateConcealedFrameSize, validateMaxFrameSize } from './checks.ts'
import { CodecState } from './codec-state.ts'
import { DECODER_INTEGER_CTL_REQUESTS } from './constants.ts'
import { DEFAULT_FRAME_DURATION_MS, samplesForDuration } from './durations.ts'
import { loadOpus, type OpusModule } from './module.ts'
import { type DecoderOptions, normalizeDecoderOptions } from './options.ts'

type DecodeOptions = {
  /** How much is made up when there is no packet, or when `decodeFec` is set. */
  frameSize?: number
  /**
   * Room for a packet, in samples of one channel. When something is made up and `frameSize` is not
   * given, this is the length instead.
   */
  maxFrameSize?: number
  /** Asks the packet for the one before it, which got lost. */
  decodeFec?: boolean
}

/**
 * Loading libopus takes an await, which a constructor cannot do.
 */
export async function createDecoder(options: DecoderOptions = {}): Promise<WasmOpusDecoder> {
  return new WasmOpusDecoder(await loadOpus(), options)
}

/** Unpacks the packets of one person. Whoever creates one frees it. */
export class WasmOpusDecoder {
  readonly channels: number
  readonly maxFrameSize: number
  readonly sampleRate: number
  readonly #opus: OpusModule
  readonly #state: CodecState

  constructor(opus: OpusModule, options: DecoderOptions) {
    // Comes before any memory is taken, so refused options leave nothing to free.
    const { sampleRate, channels, maxFrameSize } = normalizeDecoderOptions(options)
    this.channels = channels
    this.maxFrameSize = maxFrameSize
    this.sampleRate = sampleRate
    this.#opus = opus
    this.#state = new CodecState(opus, 'decoder', (errorAt) =>
      opus.opus_decoder_create(sampleRate, channels, errorAt),
    )
  }

  /** Signed 16-bit samples, left and right in turns. Without a packet it makes up what may have been in it. */
  decode(packet: Uint8Array | null, options: DecodeOptions = {}): Int16Array {
    return this.#unpack(Int16Array, 'opus_decode', packet ? 'decode' : 'decodePacketLoss', packet, options)
  }

  /** Samples from -1 to 1. */
  decodeFloat(packet: Uint8Array | null, options: DecodeOptions = {}): Float32Array {
    const operation = packet ? 'decodeFloat' : 'decodePacketLossFloat'
    return this.#unpack(Float32Array, 'opus_decode_float', operation, packet, options)
  }

  /**
   * If one packet fails, the error is thrown and the frames already decoded are not returned,
   * though the decoder has moved on past them.
   */
  decodeFrames(packets: readonly (Uint8Array | null)[], options?: DecodeOptions): Int16Array[] {
    return packets.map((packet) => this.decode(packet, options))
  }

  decodeFloatFrames(packets: readonly (Uint8Array | null)[], options?: DecodeOptions): Float32Array[] {
    return packets.map((packet) => this.decodeFloat(packet, options))
  }

  decodePacketLoss = (frameSize?: number) => this.decode(null, { frameSize })
  decodePacketLossFloat = (frameSize?: number) => this.decodeFloat(null, { frameSize })

  decoderCtl(request: number, value: number): void {
    this.#state.set(request, value, DECODER_INTEGER_CTL_REQUESTS)
  }

  free(): void {
    this.#state.free()
  }
  [Symbol.dispose](): void {
    this.free()
  }

  #unpack<Samples extends Int16Array | Float32Array>(
    kind: SampleKind<Samples>,
    call: 'opus_decode' | 'opus_decode_float',
    operation: string,
    packet: Uint8Array | null,
    options: DecodeOptions,
  ): Samples {
    // Reading `address` throws once the decoder is freed, so this stands before all else.
    const { address, pcm, packet: packetMemory } = this.#state
    // A real packet tells its own length and only needs enough room. What is made up or repaired
    // has no such length, so there the size must be exact.
    const isMadeUp = !packet || options.decodeFec === true
    const frameSize = isMadeUp ? this.#concealedFrameSize(options) : this.#maxFrameSize(options)
    ensure(!!packet || !options.decodeFec, 'decodeFec requires a packet')
    // libopus would take a length of 0 for a lost packet. Null passes here, because its length is
    // undefined.
    ensure(packet?.length !== 0, 'packet must not be empty; use null or decodePacketLoss() for PLC')

    // For 960 samples, two channels and 16 bits this is 960 × 2 × 2 = 3840 bytes.
    const pcmAt = pcm.ensure(frameSize * this.channels * kind.BYTES_PER_ELEMENT)
    // Address 0 tells libopus that the packet is lost.
    const packetAt = packet ? packetMemory.put(packet) : 0
    const fec = options.decodeFec ? 1 : 0
    const result = this.#opus[call](address, packetAt, packet?.length ?? 0, pcmAt, frameSize, fec)
    const samples = this.#state.check(result, operation)
    // libopus counts the samples of one channel, hence the multiplication. The view is made after
    // the call, as memory that grows gets a new buffer, and slice copies it, as the next packet
    // overwrites the place.
    return new kind(this.#opus.memory.buffer, pcmAt, samples * this.channels).slice() as Samples
  }

  #concealedFrameSize({ frameSize, maxFrameSize }: DecodeOptions): number {
    const usual = samplesForDuration(this.sampleRate, DEFAULT_FRAME_DURATION_MS)
    const size = frameSize ?? maxFrameSize ?? usual
    validateConcealedFrameSize(size, this.sampleRate)
    return size
  }

  #maxFrameSize({ maxFrameSize = this.maxFrameSize }: DecodeOptions): number {
    validateMaxFrameSize(maxFrameSize, this.sampleRate)
    return maxFrameSize
  }
}

/**
 * What the two array classes have in common, so that #unpack is written only once.
 */
type SampleKind<Samples> = {
  new (buffer: ArrayBuffer, start: number, length: number): Samples
  BYTES_PER_ELEMENT: number
}
