import { CHANNELS, SAMPLE_RATE } from '../device.ts'

/** 30 minutes. */
export const RECORDING_MAX_BYTES = 30 * 60 * SAMPLE_RATE * CHANNELS * Int16Array.BYTES_PER_ELEMENT
const HEADER_BYTES = 44

/**
 * A WAV file that grows in its place: when it is complete, nothing has to be copied. Memory is taken only for what has
 * been recorded.
 */
export function createWavRecording() {
  const file = new ArrayBuffer(HEADER_BYTES, { maxByteLength: HEADER_BYTES + RECORDING_MAX_BYTES })

  return {
    /** Answers whether there is room for more. */
    append({ buffer, byteOffset, byteLength }: Int16Array): boolean {
      const end = file.byteLength
      const bytes = Math.min(byteLength, file.maxByteLength - end)
      try {
        file.resize(end + bytes)
      } catch {
        // No memory is left.
        return false
      }
      new Uint8Array(file, end).set(new Uint8Array(buffer, byteOffset, bytes))
      return file.byteLength < file.maxByteLength
    },

    /** Null when nothing was recorded. */
    complete(): Uint8Array | null {
      const soundBytes = file.byteLength - HEADER_BYTES
      if (soundBytes === 0) return null
      writeHeader(new DataView(file, 0, HEADER_BYTES), soundBytes)
      return new Uint8Array(file)
    },
  }
}

function writeHeader(header: DataView, soundBytes: number): void {
  const frameBytes = CHANNELS * Int16Array.BYTES_PER_ELEMENT
  const parts = [
    ...['RIFF', HEADER_BYTES - 8 + soundBytes, 'WAVE'],
    // Whole numbers of 16 bits, which come in pairs with what is beside them.
    ...['fmt ', 16, 1 | (CHANNELS << 16), SAMPLE_RATE, SAMPLE_RATE * frameBytes, frameBytes | (16 << 16)],
    ...['data', soundBytes],
  ]
  parts.forEach((part, index) => {
    const number = typeof part === 'number' ? part : Buffer.from(part).readUInt32LE()
    header.setUint32(4 * index, number, true)
  })
}
