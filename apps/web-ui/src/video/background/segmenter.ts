import { loadAndCompile, loadLiteRt, Tensor } from '@litertjs/core'
import runtimeScript from '@litertjs/core/wasm/litert_wasm_internal.js?url'
import runtime from '@litertjs/core/wasm/litert_wasm_internal.wasm?url'
import model from '@mediapipe/selfie_segmentation/selfie_segmentation_landscape.tflite?url'

/** Tells people from rooms. */
export type Segmenter = {
  /** Of the pictures that it looks at. */
  readonly width: number
  readonly height: number
  /** Takes red, green and blue of each pixel from 0 to 1. Answers how surely each shows somebody, from 0 to 1. */
  segment(colors: Float32Array): Promise<Float32Array>
}

const WIDTH = 256
const HEIGHT = 144

export async function loadSegmenter(): Promise<Segmenter> {
  // The runtime looks here for where its other file is.
  Object.assign(self, { Module: { locateFile: () => runtime } })
  await loadLiteRt(runtimeScript)
  const compiled = await loadAndCompile(model, { accelerator: 'wasm' })

  async function segment(colors: Float32Array): Promise<Float32Array> {
    const input = new Tensor(colors, [1, HEIGHT, WIDTH, 3])
    // Nothing else frees their memory.
    const outputs = await compiled.run(input).finally(() => input.delete())
    try {
      return outputs[0]!.toTypedArray() as Float32Array
    } finally {
      for (const output of outputs) output.delete()
    }
  }
  // The first time takes much longer than all others.
  await segment(new Float32Array(3 * WIDTH * HEIGHT))
  return { width: WIDTH, height: HEIGHT, segment }
}
