import { connect, type Socket } from 'node:net'
import type { Readable, Writable } from 'node:stream'
import { finished, pipeline } from 'node:stream/promises'
import { Failure } from '../../i18n/failure.ts'

const IDLE_TIMEOUT_MS = 30_000
const SERVER_END_MS = 5_000

/** Sends a file. A connection that ends before all of it was taken is a failure. */
export async function uploadFileData(host: string, port: number, key: string, data: Readable): Promise<void> {
  const socket = openTransfer(host, port, key)
  try {
    await pipeline(data, socket)
    await endOfServer(socket)
  } finally {
    socket.destroy()
  }
}

/** Receives a file, and is done only when `dest` has taken all of it. After a failure `dest` is destroyed. */
export async function downloadFileData(
  host: string,
  port: number,
  { fileTransferKey, size }: { fileTransferKey: string; size: bigint },
  dest: Writable,
): Promise<void> {
  const socket = openTransfer(host, port, fileTransferKey)
  async function* untilComplete(chunks: AsyncIterable<Buffer>) {
    let missing = Number(size)
    for await (const chunk of chunks) {
      yield chunk.subarray(0, missing)
      missing -= chunk.length
      if (missing <= 0) return
    }
    if (missing > 0) {
      throw new Failure('fileTransfer.incomplete', { received: Number(size) - missing, size: Number(size) })
    }
  }
  try {
    await pipeline(socket, untilComplete, dest)
  } finally {
    socket.destroy()
  }
}

function openTransfer(host: string, port: number, key: string): Socket {
  const socket = connect({ host, port, allowHalfOpen: true })
  socket.setTimeout(IDLE_TIMEOUT_MS, () => socket.destroy(new Failure('fileTransfer.timeout')))
  socket.write(key)
  return socket
}

/** What the system has taken may still be on its way: only a server that cuts the transfer resets the connection. */
async function endOfServer(socket: Socket): Promise<void> {
  const patience = AbortSignal.timeout(SERVER_END_MS)
  try {
    await finished(socket.resume(), { signal: patience })
  } catch (error) {
    if (!patience.aborted) throw error
  }
}
