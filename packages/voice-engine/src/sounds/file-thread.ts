import { parentPort } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import { decodeWavFile } from './wav-file.ts'

/** Reads and decodes sound files, which would hold up all that sounds. sound-file.ts starts it. */
export type FileThread = {
  /** The next piece of a file, null after the last one. The number stands for this playing of it. */
  read(playing: number, path: string): Promise<Float32Array | null>
  close(playing: number): void
}

const open = new Map<number, ReturnType<typeof decodeWavFile>>()

connectPort(parentPort!, {
  async read(playing, path) {
    const pieces = open.get(playing) ?? decodeWavFile(path)
    open.set(playing, pieces)
    return (await pieces.next()).value ?? null
  },
  close(playing) {
    open.get(playing)?.return()
    open.delete(playing)
  },
} satisfies FileThread)
