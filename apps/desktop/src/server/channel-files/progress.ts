import type { FileTransferProgress } from '@brondal/shared/channel-files/records.ts'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** `path` is where the server has it. */
export type MovingFile = Pick<FileTransferProgress, 'direction' | 'name' | 'path'>

const numbersOf = keptForTab(() => ({ last: 0 }))

/** Tells the pages how far a transfer has come. */
export function createProgress(session: Session, file: MovingFile, totalBytes: number) {
  const numbers = numbersOf(session)
  const id = ++numbers.last
  let bytesTransferred = 0

  function tell(status: FileTransferProgress['status'], error?: string) {
    const share = totalBytes > 0 ? bytesTransferred / totalBytes : Number(status === 'finished')
    const percent = Math.min(100, Math.round(share * 100))
    const progress = { id, ...file, bytesTransferred, totalBytes, percent, status, error }
    session.broadcast('connection.fileTransferProgressed', progress)
  }

  tell('running')
  return {
    moved(bytes: number) {
      bytesTransferred = bytes
      tell('running')
    },
    finished() {
      bytesTransferred = totalBytes
      tell('finished')
    },
    failed: (error: string) => tell('error', error),
  }
}
