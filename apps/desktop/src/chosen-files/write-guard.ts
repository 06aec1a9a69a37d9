import { lstatSync, realpathSync } from 'node:fs'
import path from 'node:path'
import { Failure } from '../i18n/failure.ts'

/** What people chose in a save dialog, and nobody has written yet. */
const picked = new Set<string>()

export function rememberUserSavePath(file: string): void {
  picked.add(realTarget(file))
}

/** Answers where to write. People choose a file each time that it is written, so a path counts once. */
export function claimUserWriteTarget(file: string): string {
  const target = realTarget(file)
  if (!picked.delete(target)) throw new Failure('files.invalidWrite')
  return target
}

/** As the pages name the copies of dropped files that they are about to upload. */
const UPLOAD_COPY = /^brd2-upload-\d+-[^\\/:*?"<>|\p{Cc}]+$/u

/** Whether the file is a page's own copy, right in the folder for temporary files. */
export function isUploadCopy(file: string, temporaryFolder: string): boolean {
  return (
    path.isAbsolute(file) &&
    UPLOAD_COPY.test(path.basename(file)) &&
    realPath(path.dirname(file)) === realPath(temporaryFolder)
  )
}

/** Where the bytes would end up, whatever links lie on the way. The file itself may not exist yet. */
function realTarget(file: string): string {
  const target = path.resolve(file)
  try {
    return realPath(target)
  } catch (error) {
    // A link that leads nowhere would be written through.
    if (lstatSync(target, { throwIfNoEntry: false })) throw error
    return path.join(realPath(path.dirname(target)), path.basename(target))
  }
}

const realPath = realpathSync.native
