import { randomBytes } from 'node:crypto'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'
import { setTimeout as delay } from 'node:timers/promises'
import { type Network, neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import { paced, reportOf } from '@brondal/voice-link/file-pace.ts'
import { Refusal } from '../errors.ts'
import { createWaitingRoom } from '../waiting-room.ts'
import type { FileStore, StoredFile, Upload } from './store.ts'

type Transfer = { kind: 'download'; file: StoredFile } | ({ kind: 'upload' } & Upload)
/** Hears of the bytes as they move, and of the end once all of them have. */
export type TransferObserver = {
  /** How long the next bytes have to wait. Once the transfer is over, nobody waits for them. */
  waitMs(bytes: number, isOver: () => boolean): number
  moved(bytes: number): void
  finished(): void
}
type Announced = {
  transfer: Transfer
  observer: TransferObserver
  networks: Network[]
  expiry: NodeJS.Timeout
}

const KEY_CHARACTERS = 32
const KEY_VALID_MS = 30_000
const IDLE_LIMIT_MS = 30_000
const LONGEST_SILENCE_MS = 2_000
const MOST_OF_ONE_ADDRESS = 200

/**
 * Moves the bytes of files over connections of their own, so that they never hold up anything else. A client
 * opens one with the key that it was given, then sends or receives the file.
 */
export type Transfers = Awaited<ReturnType<typeof openTransfers>>

export async function openTransfers(store: FileStore, host: string, port = 0) {
  const expected = new Map<string, Announced>()
  const running = new Set<Announced>()
  const waitingRoom = createWaitingRoom()
  const sockets = new Set<Socket>()
  let lastId = 0

  const listener = createServer({ allowHalfOpen: true }, (socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    socket.on('error', () => {})
    socket.setNoDelay(true)
    socket.setTimeout(IDLE_LIMIT_MS, () => socket.destroy())
    // Whatever goes wrong here, the client must not take a broken file for a whole one.
    waitingRoom.enter(socket, () => void serve(socket).catch(() => socket.resetAndDestroy()))
  })
  await new Promise<void>((resolve, reject) => {
    listener.once('error', reject)
    listener.listen(port, host, resolve)
  })

  return {
    port: (listener.address() as AddressInfo).port,

    /** Prepares a transfer and returns what its client needs in order to start it. */
    expect(
      address: string,
      transfer: Transfer,
      observer: TransferObserver,
    ): { ftkey: string; serverftfid: number } {
      const networks = networksOf(address)
      const others = [...expected.values(), ...running]
      for (const { neighbours, times } of neighboursOf(networks, others, (other) => other.networks)) {
        if (neighbours.length >= MOST_OF_ONE_ADDRESS * times) throw new Refusal('flooding')
      }
      const ftkey = randomBytes((KEY_CHARACTERS * 3) / 4).toString('base64url')
      const expiry = setTimeout(() => expected.delete(ftkey), KEY_VALID_MS)
      expected.set(ftkey, { transfer, observer, networks, expiry })
      lastId += 1
      return { ftkey, serverftfid: lastId }
    },

    cutAll(): void {
      for (const socket of sockets) socket.resetAndDestroy()
    },

    async close(): Promise<void> {
      for (const { expiry } of expected.values()) clearTimeout(expiry)
      for (const socket of sockets) socket.destroy()
      await new Promise((resolve) => listener.close(resolve))
    },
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
    const announced = expected.get(ftkey)
    if (!announced) throw new Error('unknown transfer key')
    clearTimeout(announced.expiry)
    expected.delete(ftkey)
    waitingRoom.leave(socket)
    running.add(announced)
    try {
      await move(announced, socket, start.subarray(KEY_CHARACTERS), bytes)
    } finally {
      running.delete(announced)
    }
  }

  async function move(
    { transfer, observer }: Announced,
    socket: Socket,
    first: Buffer,
    rest: AsyncIterator<Buffer>,
  ): Promise<void> {
    if (transfer.kind === 'download') {
      // An older client sends only its key, and reports nothing later.
      const isReported = first.length > 0
      await rest.return?.()
      // Whoever closes their side, and receives a file, has broken it off.
      const isOver = () => socket.destroyed || socket.readableEnded
      const file = withinLimits(store.read(transfer.file), observer, socket, isOver)
      await pipeline(isReported ? paced(file, socket) : file, (file) => observed(file, observer), socket)
    } else {
      const reported = {
        moved(bytes: number) {
          if (bytes > 0) socket.write(reportOf(bytes))
          observer.moved(bytes)
        },
      }
      await store.write(
        transfer,
        observed(withinLimits(exactly(transfer.size, first, rest), observer, socket), reported),
      )
      socket.end()
    }
    observer.finished()
  }
}

/** Keeps to the limits for files. Whoever waits for them is not idle, and hears so: clients give up what stands still. */
async function* withinLimits(
  chunks: AsyncIterable<Buffer>,
  observer: TransferObserver,
  socket: Socket,
  isOver = () => socket.destroyed,
): AsyncGenerator<Buffer> {
  for await (const chunk of chunks) {
    const waitMs = observer.waitMs(chunk.length, isOver)
    const pieces = Math.ceil(waitMs / LONGEST_SILENCE_MS) || 1
    const bytes = Math.ceil(chunk.length / pieces)
    for (let at = 0; at < chunk.length; at += bytes) {
      if (waitMs > 0) {
        socket.setTimeout(0)
        await delay(waitMs / pieces)
        socket.setTimeout(IDLE_LIMIT_MS)
      }
      if (isOver()) throw new Error('broken off')
      yield chunk.subarray(at, at + bytes)
    }
  }
}

async function* observed(
  chunks: AsyncIterable<Buffer>,
  { moved }: Pick<TransferObserver, 'moved'>,
): AsyncGenerator<Buffer> {
  for await (const chunk of chunks) {
    moved(chunk.length)
    yield chunk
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
