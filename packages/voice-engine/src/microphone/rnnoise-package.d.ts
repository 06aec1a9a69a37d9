declare module '@echogarden/rnnoise-wasm' {
  /** The library's memory and calls. Addresses count bytes. */
  type Rnnoise = {
    /** Another one after the memory has grown. */
    readonly HEAPF32: Float32Array
    _malloc(bytes: number): number
    /** With 0 it takes the model that the library brings. */
    _rnnoise_create(model: number): number
    /** Begins anew. */
    _rnnoise_init(state: number, model: number): number
    /** Answers how likely the frame is speech, from 0 to 1. What comes out is the frame before. */
    _rnnoise_process_frame(state: number, out: number, frame: number): number
  }
  export default function load(): Promise<Rnnoise>
}
