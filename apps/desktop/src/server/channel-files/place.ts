import { Failure } from '../../i18n/failure.ts'
import { withoutTrailingSlash } from '../../protocol/file-transfer/paths.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** A folder among the files of a channel, as the server calls it. */
export type Place = { channelId: bigint; folder: string }

/** What the server calls those that people see under a cleaner name. */
const namesOf = keptForConnection(() => new Map<string, string>())
const MOST_NAMES = 50_000

export function placeOf(
  session: Session,
  { channelId: treeId, path }: { channelId: string; path: string },
): Place {
  const channelId = parseTreeBigInt(treeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  const names = withoutTrailingSlash(path).split('/').filter(Boolean)
  return names.reduce(
    (place: Place, name) => ({ channelId, folder: pathIn(place.folder, nameOnServer(session, place, name)) }),
    { channelId, folder: '/' },
  )
}

export const pathIn = (folder: string, name: string) => (folder === '/' ? `/${name}` : `${folder}/${name}`)

export function noteName(session: Session, place: Place, shown: string, name: string): void {
  const names = namesOf(session)
  // It may have gone, and another one come in its place.
  names.delete(keyOf(place, shown))
  if (shown !== name && names.size < MOST_NAMES) names.set(keyOf(place, shown), name)
}

export const nameOnServer = (session: Session, place: Place, shown: string): string =>
  namesOf(session).get(keyOf(place, shown)) ?? shown

const keyOf = ({ channelId, folder }: Place, name: string) => `${channelId} ${pathIn(folder, name)}`
