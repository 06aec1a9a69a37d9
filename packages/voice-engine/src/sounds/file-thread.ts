import { parentPort } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import { decodeSoundFile } from './decode-file.ts'
import { decodeWavFile } from './wav-file.ts'

/** Reads and decodes sound files, which would hold up all that sounds. sound-file.ts starts it. */
export type FileThread = {
  /** The next piece of a file, null after the last one. The number stands for this playing of it. */
  read(playing: number, path: string, kind: SoundKind): Promise<Float32Array | null>
  close(playing: number): void
}

/** What only people here hear may be packed, too. */
export type SoundKind = 'any' | 'wav'

const decoders = { any: decodeSoundFile, wav: decodeWavFile }
const open = new Map<number, ReturnType<typeof decodeSoundFile>>()

// The decoders write a line about every few bytes that they cannot read.
console.error = () => {}

connectPort(parentPort!, {
  async read(playing, path, kind) {
    const pieces = open.get(playing) ?? decoders[kind](path)
    open.set(playing, pieces)
    return (await pieces.next()).value ?? null
  },
  close(playing) {
    open.get(playing)?.return()
    open.delete(playing)
  },
} satisfies FileThread)
