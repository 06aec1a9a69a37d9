import { visibleName } from '@brondal/shared/channel-files/file-names.ts'
import type { ChannelFileEntry, ListChannelFilesRequest } from '@brondal/shared/channel-files/records.ts'
import { Failure } from '../../i18n/failure.ts'
import { isCommandTimeoutError, isEmptyOrPartialListError } from '../../protocol/errors.ts'
import { withoutTrailingSlash } from '../../protocol/file-transfer/paths.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseOptionalChannelId } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { noteName, type Place, placeOf } from './place.ts'

/** A list that has no end is complete when nothing has come for so long. */
const SILENCE_MS = 12_000
/** A server can invent any number of them, and names of any length. */
const MOST_ENTRIES = 50_000
const LONGEST_NAME = 1_000

/** A list that the server is telling. */
type Listing = Place & {
  /** The folder as people see it. */
  path: string
  entries: Map<string, ChannelFileEntry>
  ended: PromiseWithResolvers<void>
  silence?: NodeJS.Timeout
}

const listingsOf = keptForConnection((_, signal) => {
  const running = new Set<Listing>()
  signal.addEventListener('abort', () => {
    for (const { ended } of running) ended.reject(new Failure('disconnect.notice.disconnectedLog'))
  })
  return { running, results: new Map<string, Promise<ChannelFileEntry[]>>() }
})

/** The files and folders in a folder of a channel, in the order in which the server tells them. */
export async function listChannelFiles(
  session: Session,
  { password = '', ...folder }: ListChannelFilesRequest,
): Promise<ChannelFileEntry[]> {
  const place = { ...placeOf(session, folder), path: withoutTrailingSlash(folder.path) }
  const { results } = listingsOf(session)
  const key = JSON.stringify([String(place.channelId), place.folder, password])
  const result = results.get(key) ?? requestList(session, place, password).finally(() => results.delete(key))
  results.set(key, result)
  return result
}

async function requestList(
  session: Session,
  place: Pick<Listing, 'channelId' | 'folder' | 'path'>,
  password: string,
): Promise<ChannelFileEntry[]> {
  const client = session.service.requireConnectedClient()
  const { running } = listingsOf(session)
  const listing: Listing = { ...place, entries: new Map(), ended: Promise.withResolvers() }
  const { entries, ended } = listing
  running.add(listing)
  const values = { cid: place.channelId, path: place.folder, cpw: password }
  const asked = client.execCommandWithResponse('ftgetfilelist', values)
  try {
    // The server says by itself when the list is complete, which may be before its answer or after.
    await Promise.race([ended.promise, asked.then(untilSilence, untilSilenceUnlessRefused)])
  } finally {
    running.delete(listing)
    clearTimeout(listing.silence)
  }
  console.info(`[ft] ${entries.size} entries in ${place.folder} of channel ${place.channelId}`)
  return [...entries.values()]

  function untilSilence() {
    listing.silence = setTimeout(ended.resolve, SILENCE_MS)
    return ended.promise
  }
  function untilSilenceUnlessRefused(error: unknown) {
    if (isEmptyOrPartialListError(error)) return
    // On a slow line, a long list takes longer than an answer may.
    if (isCommandTimeoutError(error) && entries.size > 0) return untilSilence()
    throw error
  }
}

export function captureChannelFile(session: Session, row: NotifyRow): void {
  // Without its folder, nobody knows whose file it is.
  const listing = row.path && findListing(session, row)
  if (!listing) return
  const { entries, path, silence } = listing
  silence?.refresh()
  const told = (row.name ?? '').replaceAll('\x07', '&')
  // Most of it may be signs that nobody sees.
  if (told.length > LONGEST_NAME) return
  const name = visibleName(told)
  if (!name || isNoFile(name) || entries.has(name) || entries.size >= MOST_ENTRIES) return
  noteName(session, listing, name, told)
  entries.set(name, {
    name,
    size: Math.max(0, parseInteger(row.size, 0)),
    type: row.type === '0' || row.type === 'directory' ? 'directory' : 'file',
    path,
    datetime: Math.max(0, parseInteger(row.datetime || row.mtime, 0)) || undefined,
  })
}

/** Server icons lie among the files, but people see them elsewhere. */
const isNoFile = (name: string) => name === '.' || name === '..' || /^\/?icon_-?\d+$/i.test(name)

export function finishChannelFileList(session: Session, row: NotifyRow): void {
  const listing = findListing(session, row)
  if (!listing) return
  // The next one may end in the same moment.
  listingsOf(session).running.delete(listing)
  listing.ended.resolve()
}

/** Of several lists that fit, the oldest. Where a row does not name its folder, only one may fit. */
function findListing(session: Session, { cid, path }: NotifyRow): Listing | undefined {
  const channelId = parseOptionalChannelId(cid)
  const folder = path && withoutTrailingSlash(path)
  const fitting = [...listingsOf(session).running].filter(
    (listing) =>
      (channelId === undefined || channelId === listing.channelId) && (!folder || folder === listing.folder),
  )
  return folder || fitting.length === 1 ? fitting[0] : undefined
}
