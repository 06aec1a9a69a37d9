import { connect, type Socket } from 'node:net'
import type { Writable } from 'node:stream'
import { finished, pipeline } from 'node:stream/promises'
import { paced, reportOf } from '@brondal/voice-link/file-pace.ts'
import { Failure } from '../../i18n/failure.ts'
import { formatByteSize } from '../values.ts'

const IDLE_TIMEOUT_MS = 30_000
/** When the system has taken the last byte, a slow line still has megabytes to carry. */
const LAST_BYTES_MS = 5 * 60_000
/** Who is silent for so long is asked whether they are still there. */
const SILENCE_MS = 10_000

/** Ends a transfer early, and hears of its bytes as they move. */
export type TransferWatch = { signal?: AbortSignal; moved?(bytes: number): void }

type Prepared = { fileTransferKey: string; isReported?: boolean }

/** Sends a file, and is done when the server has all of it. */
export async function uploadFileData(
  host: string,
  port: number,
  { fileTransferKey, isReported }: Prepared,
  data: AsyncIterable<Buffer | string>,
  { signal, moved }: TransferWatch = {},
): Promise<void> {
  const socket = openTransfer(host, port, fileTransferKey)
  try {
    // Without reports nobody knows how long a piece has waited.
    await pipeline(isReported ? paced(data, socket) : data, (chunks) => watched(chunks, moved), socket, {
      signal,
    })
    await endOfServer(socket, signal)
  } finally {
    socket.destroy()
  }
}

/** Receives a file, and is done only when `dest` has taken all of it. After a failure `dest` is destroyed. */
export async function downloadFileData(
  host: string,
  port: number,
  { fileTransferKey, size, isReported }: Prepared & { size: bigint },
  dest: Writable,
  { signal, moved }: TransferWatch = {},
): Promise<void> {
  // What comes with the key tells the server that reports will follow.
  const start = isReported ? Buffer.concat([Buffer.from(fileTransferKey), reportOf(0)]) : fileTransferKey
  const socket = openTransfer(host, port, start)
  async function* untilComplete(chunks: AsyncIterable<Buffer>) {
    let missing = Number(size)
    for await (const chunk of chunks) {
      if (isReported) socket.write(reportOf(chunk.length))
      yield chunk.subarray(0, missing)
      missing -= chunk.length
      if (missing <= 0) return
    }
    if (missing > 0) {
      const [received, whole] = [Number(size) - missing, Number(size)].map(formatByteSize)
      throw new Failure('fileTransfer.incomplete', { received, size: whole })
    }
  }
  try {
    await pipeline(socket, (chunks) => watched(untilComplete(chunks), moved), dest, { signal })
  } finally {
    socket.destroy()
  }
}

function openTransfer(host: string, port: number, start: string | Buffer): Socket {
  const socket = connect({ host, port, allowHalfOpen: true })
  socket.setTimeout(IDLE_TIMEOUT_MS, () => socket.destroy(new Failure('fileTransfer.timeout')))
  socket.setNoDelay(true)
  socket.write(start)
  return socket
}

async function* watched<Chunk extends Buffer | string>(
  chunks: AsyncIterable<Chunk>,
  moved: TransferWatch['moved'],
): AsyncGenerator<Chunk> {
  for await (const chunk of chunks) {
    yield chunk
    moved?.(chunk.length)
  }
}

/** The server closes its side when it has the whole file. One that cuts the transfer resets the connection. */
async function endOfServer(socket: Socket, signal?: AbortSignal): Promise<void> {
  socket.removeAllListeners('timeout')
  socket.setTimeout(LAST_BYTES_MS, () => socket.destroy(new Failure('fileTransfer.unconfirmed')))
  socket.setKeepAlive(true, SILENCE_MS)
  await finished(socket.resume(), { signal })
}
