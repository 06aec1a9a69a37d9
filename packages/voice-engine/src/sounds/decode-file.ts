import { open } from 'node:fs/promises'
import { decodeMp3File, decodeOggFile, LONGEST_SECONDS } from './packed-file.ts'
import { decodeWavFile } from './wav-file.ts'

/** Reads a sound file piece by piece. What it is stands in its first bytes: names promise anything. */
export async function* decodeSoundFile(path: string): AsyncGenerator<Float32Array, void> {
  const start = await readStart(path)
  if (start.startsWith('OggS')) yield* decodeOggFile(path)
  else if (start.startsWith('ID3') || isMp3Frame(start)) yield* decodeMp3File(path)
  else yield* decodeWavFile(path, LONGEST_SECONDS)
}

/** Empty when there is none: whoever reads the file tells why. */
async function readStart(path: string): Promise<string> {
  try {
    await using file = await open(path)
    const { buffer, bytesRead } = await file.read(Buffer.alloc(4))
    return buffer.toString('latin1', 0, bytesRead)
  } catch {
    return ''
  }
}

/** Each begins with eleven bits that are set. */
const isMp3Frame = (start: string) => start.charCodeAt(0) === 0xff && start.charCodeAt(1) >= 0xe0
