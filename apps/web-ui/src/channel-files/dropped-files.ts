import { brondalInvoke, getBrondalApi } from '../bridge/brondal.ts'
import { joinLocal } from './local-paths.ts'

/** Where a dropped file lies. What has no place yet, such as a picture out of a browser, gets a temporary one. */
export async function localPathOf(file: File): Promise<string> {
  const path = getBrondalApi().getPathForFile(file)
  if (path) return path
  const name = file.name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_') || 'upload.bin'
  const copy = joinLocal(await brondalInvoke('app.getFolder', 'temp'), `brd2-upload-${Date.now()}-${name}`)
  await brondalInvoke('app.writeFile', { path: copy, data: new Uint8Array(await file.arrayBuffer()) })
  return copy
}
