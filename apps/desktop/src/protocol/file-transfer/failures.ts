import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { Failure } from '../../i18n/failure.ts'
import { inOurWords } from '../../i18n/system-failure.ts'

type Direction = 'upload' | 'download'

const LINE: Record<string, TextKey> = {
  ECONNRESET: 'fileTransfer.brokenOff',
  ECONNABORTED: 'fileTransfer.brokenOff',
  EPIPE: 'fileTransfer.brokenOff',
  ETIMEDOUT: 'fileTransfer.brokenOff',
  ECONNREFUSED: 'fileTransfer.unreachable',
  ENOTFOUND: 'fileTransfer.unreachable',
  EHOSTUNREACH: 'fileTransfer.unreachable',
  ENETUNREACH: 'fileTransfer.unreachable',
}
const DISK: Record<Direction, Record<string, TextKey>> = {
  upload: {
    ENOENT: 'fileTransfer.fileGone',
    EACCES: 'fileTransfer.fileLocked',
    EPERM: 'fileTransfer.fileLocked',
    EBUSY: 'fileTransfer.fileLocked',
  },
  download: {
    ENOSPC: 'fileTransfer.diskFull',
    EDQUOT: 'fileTransfer.diskFull',
    ENOENT: 'fileTransfer.folderGone',
    EACCES: 'fileTransfer.folderLocked',
    EPERM: 'fileTransfer.folderLocked',
    EROFS: 'fileTransfer.folderLocked',
  },
}

/** What ended a transfer, in words. The network and the disk only name it by a code. */
export function transferFailure(error: unknown, direction: Direction): unknown {
  const { code } = Object(error)
  const key = LINE[code] ?? DISK[direction][code]
  return key ? new Failure(key, undefined, { cause: error }) : inOurWords(error)
}
