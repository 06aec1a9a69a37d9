import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

/** Keeps the bytes of files. It names them itself, so what people call their files never meets a path. */
export type Vault = {
  mostBytes: number
  write(id: string, source: AsyncIterable<Buffer>): Promise<void>
  read(id: string): Readable
  remove(id: string): Promise<void>
}

export function memoryVault(): Vault {
  const contents = new Map<string, Buffer[]>()
  return {
    mostBytes: 64 * 1024 * 1024,
    async write(id, source) {
      const chunks: Buffer[] = []
      // Small pieces of a large read would each hold on to the whole of it.
      for await (const chunk of source) chunks.push(Buffer.from(chunk))
      contents.set(id, chunks)
    },
    read: (id) => Readable.from(contents.get(id) ?? [], { objectMode: false }),
    async remove(id) {
      contents.delete(id)
    },
  }
}

export async function folderVault(folder: string): Promise<Vault> {
  await mkdir(folder, { recursive: true })
  return {
    mostBytes: 4 * 1024 ** 3,
    write: (id, source) => pipeline(source, createWriteStream(join(folder, id))),
    read: (id) => createReadStream(join(folder, id)),
    remove: (id) =>
      rm(join(folder, id), { force: true }).catch((error) =>
        console.warn('[voice-server] file left over:', error),
      ),
  }
}
