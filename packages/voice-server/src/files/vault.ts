import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

/** Keeps the bytes of files. It names them itself, so what people call their files never meets a path. */
export type Vault = {
  mostBytes: number
  /** What has outlasted an earlier server, by its names. Undefined where nothing outlasts this one. */
  kept?: string[]
  write(id: string, source: AsyncIterable<Buffer>): Promise<void>
  read(id: string): Readable
  remove(id: string): Promise<void>
}

const PIECE_BYTES = 64 * 1024

export function memoryVault(): Vault {
  const contents = new Map<string, Buffer[]>()
  return {
    mostBytes: 64 * 1024 * 1024,
    async write(id, source) {
      const pieces: Buffer[] = []
      let used = PIECE_BYTES
      // A file that comes byte by byte must not become millions of small pieces.
      for await (const chunk of source) {
        for (let start = 0; start < chunk.length; ) {
          if (used === PIECE_BYTES) {
            pieces.push(Buffer.alloc(PIECE_BYTES))
            used = 0
          }
          const copied = chunk.copy(pieces.at(-1)!, used, start)
          used += copied
          start += copied
        }
      }
      if (pieces.length > 0) pieces.push(Buffer.from(pieces.pop()!.subarray(0, used)))
      contents.set(id, pieces)
    },
    read: (id) => Readable.from(contents.get(id) ?? [], { objectMode: false }),
    async remove(id) {
      contents.delete(id)
    },
  }
}

export async function folderVault(folder: string): Promise<Vault> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  return {
    mostBytes: 4 * 1024 ** 3,
    kept: await readdir(folder),
    write: (id, source) => pipeline(source, createWriteStream(join(folder, id), { flush: true })),
    read: (id) => createReadStream(join(folder, id)),
    remove: (id) =>
      rm(join(folder, id), { force: true }).catch((error) =>
        console.warn('[voice-server] file left over:', error),
      ),
  }
}
