import { Failure } from '../../i18n/failure.ts'
import { withoutTrailingSlash } from '../../protocol/file-transfer/paths.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'

/** A folder among the files of a channel. */
export type Place = { channelId: bigint; folder: string }

export function placeOf({ channelId: treeId, path }: { channelId: string; path: string }): Place {
  const channelId = parseTreeBigInt(treeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  return { channelId, folder: withoutTrailingSlash(path) }
}

export const pathIn = (folder: string, name: string) => (folder === '/' ? `/${name}` : `${folder}/${name}`)
