import { readFileSync } from 'node:fs'

/** SpeexDSP's echo canceller as it is: states and buffers are addresses in its memory. Samples have 16 bits. */
type SpeexDsp = {
  memory: { readonly buffer: ArrayBuffer }
  malloc(bytes: number): number
  speex_echo_state_init(frameSize: number, tailSamples: number): number
  speex_echo_ctl(echo: number, request: number, value: number): number
  speex_echo_cancellation(echo: number, recorded: number, played: number, out: number): void
  speex_preprocess_state_init(frameSize: number, sampleRate: number): number
  speex_preprocess_ctl(preprocess: number, request: number, value: number): number
  speex_preprocess_run(preprocess: number, samples: number): number
}

// The types of Node.js lack it.
declare const WebAssembly: {
  Module: new (bytes: Uint8Array) => object
  Instance: new (module: object) => { exports: unknown }
}

/** Each has a memory of its own, which goes with it. Takes 2 ms. */
export function openSpeexDsp(): SpeexDsp {
  const module = new WebAssembly.Module(readFileSync(new URL('speexdsp.wasm', import.meta.url)))
  const speexDsp = new WebAssembly.Instance(module).exports as SpeexDsp & { _initialize(): void }
  speexDsp._initialize()
  return speexDsp
}
