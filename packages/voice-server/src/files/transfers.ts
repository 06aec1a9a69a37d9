import { randomBytes } from 'node:crypto'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'
import type { FileStore, StoredFile, Upload } from './store.ts'

type Transfer = { kind: 'download'; file: StoredFile } | ({ kind: 'upload'; release(): void } & Upload)

const KEY_CHARACTERS = 32
const KEY_VALID_MS = 30_000
const IDLE_LIMIT_MS = 30_000
const MOST_CONNECTIONS = 500

/**
 * Moves the bytes of files over connections of their own, so that they never hold up anything else. A client
 * opens one with the key that it was given, then sends or receives the file.
 */
export type Transfers = Awaited<ReturnType<typeof openTransfers>>

export async function openTransfers(store: FileStore, host: string, port = 0) {
  const expected = new Map<string, { transfer: Transfer; expiry: NodeJS.Timeout }>()
  const sockets = new Set<Socket>()
  let lastId = 0

  const listener = createServer({ allowHalfOpen: true }, (socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    socket.on('error', () => {})
    socket.setTimeout(IDLE_LIMIT_MS, () => socket.destroy())
    // Whatever goes wrong here, the client must not take a broken file for a whole one.
    serve(socket).catch(() => socket.resetAndDestroy())
  })
  listener.maxConnections = MOST_CONNECTIONS
  await new Promise<void>((resolve, reject) => {
    listener.once('error', reject)
    listener.listen(port, host, resolve)
  })

  return {
    port: (listener.address() as AddressInfo).port,

    /** Prepares a transfer and returns what its client needs in order to start it. */
    expect(transfer: Transfer): { ftkey: string; serverftfid: number } {
      const ftkey = randomBytes((KEY_CHARACTERS * 3) / 4).toString('base64url')
      const expiry = setTimeout(() => forget(ftkey), KEY_VALID_MS)
      expected.set(ftkey, { transfer, expiry })
      lastId += 1
      return { ftkey, serverftfid: lastId }
    },

    cutAll(): void {
      for (const socket of sockets) socket.resetAndDestroy()
    },

    async close(): Promise<void> {
      for (const ftkey of expected.keys()) forget(ftkey)
      for (const socket of sockets) socket.destroy()
      await new Promise((resolve) => listener.close(resolve))
    },
  }

  function forget(ftkey: string): void {
    const { transfer, expiry } = expected.get(ftkey)!
    clearTimeout(expiry)
    expected.delete(ftkey)
    if (transfer.kind === 'upload') transfer.release()
  }

  async function serve(socket: Socket): Promise<void> {
    const bytes: AsyncIterator<Buffer> = socket.iterator({ destroyOnReturn: false })
    let start = Buffer.alloc(0)
    while (start.length < KEY_CHARACTERS) {
      const { value, done } = await bytes.next()
      if (done) throw new Error('no transfer key')
      start = Buffer.concat([start, value])
    }
    const ftkey = start.toString('latin1', 0, KEY_CHARACTERS)
    const transfer = expected.get(ftkey)?.transfer
    if (!transfer) throw new Error('unknown transfer key')
    clearTimeout(expected.get(ftkey)!.expiry)
    expected.delete(ftkey)

    if (transfer.kind === 'download') return pipeline(store.read(transfer.file), socket)
    const { size, release } = transfer
    try {
      await store.write(transfer, exactly(size, start.subarray(KEY_CHARACTERS), bytes))
    } finally {
      release()
    }
    socket.end()
  }
}

/** Passes a file on, and fails if it ends before or after its size. */
async function* exactly(size: number, first: Buffer, rest: AsyncIterator<Buffer>): AsyncGenerator<Buffer> {
  let received = 0
  for (let chunk: Buffer | undefined = first; chunk; chunk = (await rest.next()).value) {
    received += chunk.length
    if (received > size) break
    yield chunk
  }
  if (received !== size) throw new Error('the file does not have the size that was announced')
}
