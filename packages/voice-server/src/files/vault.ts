import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, readdir, rm, statfs, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

/** Keeps the bytes of files. It names them itself, so what people call their files never meets a path. */
export type Vault = {
  mostBytes: number
  /** What has outlasted an earlier server, by its names. Undefined where nothing outlasts this one. */
  kept?: { contents: string[]; loose: string[] }
  /** How many more the disk has room for, beside what else the server keeps there. */
  spareBytes(): Promise<number>
  /** If the server is killed, the next one removes these contents unless a file has them. */
  loosen(id: string): Promise<void>
  /** Only this server's own word removes them from now on. */
  settle(id: string): Promise<void>
  write(id: string, source: AsyncIterable<Buffer>): Promise<void>
  read(id: string): Readable
  remove(id: string): Promise<void>
}

const PIECE_BYTES = 64 * 1024
/** The database grows, and has a copy. */
const BYTES_FOR_OTHERS = 64 * 1024 ** 2
/** Ends the name of an empty file beside the contents. */
const LOOSE = '.loose'

export function memoryVault(): Vault {
  const contents = new Map<string, Buffer[]>()
  return {
    mostBytes: 64 * 1024 * 1024,
    spareBytes: async () => Number.POSITIVE_INFINITY,
    loosen: async () => {},
    settle: async () => {},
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
  const names = await readdir(folder)
  const placeOf = (id: string) => join(folder, id)
  const markOf = (id: string) => placeOf(id + LOOSE)
  const warn = (error: unknown) => console.warn('[voice-server] file left over:', error)
  const removeFile = (path: string) => rm(path, { force: true }).catch(warn)
  return {
    mostBytes: 4 * 1024 ** 3,
    kept: {
      contents: names.filter((name) => !name.endsWith(LOOSE)),
      loose: names.filter((name) => name.endsWith(LOOSE)).map((name) => name.slice(0, -LOOSE.length)),
    },
    spareBytes: () =>
      statfs(folder).then(
        ({ bavail, bsize }) => bavail * bsize - BYTES_FOR_OTHERS,
        () => 0,
      ),
    loosen: (id) => writeFile(markOf(id), '').catch(warn),
    settle: (id) => removeFile(markOf(id)),
    write: (id, source) => pipeline(source, createWriteStream(placeOf(id), { flush: true })),
    read: (id) => createReadStream(placeOf(id)),
    async remove(id) {
      await removeFile(placeOf(id))
      await removeFile(markOf(id))
    },
  }
}
