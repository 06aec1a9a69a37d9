/** libopus as it is: states and buffers are addresses in its memory. */
export type OpusModule = {
  /** Grows with its needs: every view of it dies then. */
  memory: { readonly buffer: ArrayBuffer }
  malloc(bytes: number): number
  free(address: number): void
  opus_strerror(code: number): number
  opus_encoder_create(sampleRate: number, channels: number, application: number, error: number): number
  /** `values` is the address of the request's values, one after the other. */
  opus_encoder_ctl(encoder: number, request: number, values: number): number
  opus_encode(encoder: number, pcm: number, frameSize: number, packet: number, maxBytes: number): number
  opus_encode_float(encoder: number, pcm: number, frameSize: number, packet: number, maxBytes: number): number
  opus_encoder_destroy(encoder: number): void
  opus_decoder_create(sampleRate: number, channels: number, error: number): number
  opus_decoder_ctl(decoder: number, request: number, values: number): number
  opus_decode(
    decoder: number,
    packet: number,
    bytes: number,
    pcm: number,
    frameSize: number,
    fec: number,
  ): number
  opus_decode_float(
    decoder: number,
    packet: number,
    bytes: number,
    pcm: number,
    frameSize: number,
    fec: number,
  ): number
  opus_decoder_destroy(decoder: number): void
}

// The types of Node.js lack the one, those of the pages the other.
declare const WebAssembly: { instantiate(bytes: Uint8Array): Promise<{ instance: { exports: unknown } }> }
declare const process: {
  getBuiltinModule(name: 'node:fs/promises'): { readFile(url: URL): Promise<Uint8Array> }
}

let loading: Promise<OpusModule> | undefined

/** One for each thread. */
export function loadOpus(): Promise<OpusModule> {
  loading ??= open()
  return loading
}

async function open(): Promise<OpusModule> {
  const { instance } = await WebAssembly.instantiate(await readCodec())
  const { _initialize, ...calls } = instance.exports as OpusModule & { _initialize(): void }
  _initialize()
  return calls
}

async function readCodec(): Promise<Uint8Array> {
  const url = new URL('opus.wasm', import.meta.url)
  // Only pages can fetch it, and they have no files.
  if (url.protocol !== 'file:') return new Uint8Array(await (await fetch(url)).arrayBuffer())
  return process.getBuiltinModule('node:fs/promises').readFile(url)
}
