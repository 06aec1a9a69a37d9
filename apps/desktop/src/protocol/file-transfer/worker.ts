import { createReadStream } from 'node:fs'
import { parentPort } from 'node:worker_threads'
import { errorKey, errorMessage } from '@brondal/shared/errors/error-text.ts'
import { saveWholeFile } from '../../files/whole-file.ts'
import { setAppLocale } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { downloadFileData, type TransferWatch, uploadFileData } from './data.ts'
import { transferFailure } from './failures.ts'
import type { FileTransfer, Order, Report } from './messages.ts'

const REPORT_EVERY_MS = 100

const running = new Map<number, AbortController>()
const tell = (report: Report) => parentPort!.postMessage(report)

parentPort!.on('message', async (order: Order) => {
  const { id } = order
  if ('ends' in order) return running.get(id)?.abort()
  const { transfer, unfinished, locale } = order
  const ending = new AbortController()
  running.set(id, ending)
  try {
    // Failures are told in the words that people read.
    await setAppLocale(locale)
    await move(transfer, unfinished, { signal: ending.signal, moved: reporter(id, transfer.size) })
    tell({ id, done: true })
  } catch (error) {
    const failure = transferFailure(error, transfer.direction)
    tell({ id, failure: { message: errorMessage(failure), key: errorKey(failure) } })
  }
  running.delete(id)
})

function move(transfer: FileTransfer, unfinished: string, watch: TransferWatch): Promise<void> {
  const { direction, host, port, size, path } = transfer
  if (direction === 'upload') {
    return uploadFileData(host, port, transfer, announcedBytes(path, size), watch)
  }
  const download = { ...transfer, size: BigInt(size) }
  return saveWholeFile(path, (target) => downloadFileData(host, port, download, target, watch), unfinished)
}

/** As much as the server was told of. A recording may still grow. */
async function* announcedBytes(path: string, size: number): AsyncGenerator<Buffer> {
  let missing = size
  for await (const chunk of createReadStream(path, { end: size - 1 })) {
    missing -= chunk.length
    yield chunk
  }
  if (missing > 0) throw new Failure('fileTransfer.fileShrank')
}

function reporter(id: number, size: number): (bytes: number) => void {
  let moved = 0
  let toldAt = performance.now()
  return (bytes) => {
    moved += bytes
    if (moved < size && performance.now() - toldAt < REPORT_EVERY_MS) return
    toldAt = performance.now()
    tell({ id, moved })
  }
}
