import { stat } from 'node:fs/promises'
import { dirname, extname } from 'node:path'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { Failure } from '../i18n/failure.ts'

type Kinds = {
  /** Files that stand for the folder that they lie in. */
  markers: readonly string[]
  archives: readonly string[]
  /** For any other file. */
  refusal: TextKey
}

/** The folder that people have chosen, if only by one of its files. Undefined when it is an archive. */
export async function findChosenFolder(path: string, kinds: Kinds): Promise<string | undefined> {
  const found = await stat(path).catch(() => undefined)
  if (!found) throw new Failure('soundpack.pathMissing')
  if (found.isDirectory()) return path
  const extension = extname(path).toLowerCase()
  if (kinds.markers.includes(extension)) return dirname(path)
  if (!kinds.archives.includes(extension)) throw new Failure(kinds.refusal)
  return undefined
}
