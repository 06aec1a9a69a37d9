import { isLocalIcon } from '@brondal/shared/server-icons/local-icons.ts'
import type { ServerIconEntry, ServerIconList } from '@brondal/shared/server-icons/records.ts'
import { Failure } from '../../i18n/failure.ts'
import {
  commandErrorId,
  ERROR_INSUFFICIENT_PERMISSIONS,
  isEmptyOrPartialListError,
} from '../../protocol/errors.ts'
import { withoutTrailingSlash } from '../../protocol/file-transfer/paths.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { waitAtMost } from '../../session/time-limit.ts'

const FOLDER = '/icons'
const LIST_MS = 8_000
/** A server can invent any number of them. */
const MOST_ICONS = 10_000

/** A list that the server is telling. */
type Listing = { icons: Map<number, ServerIconEntry>; ended: PromiseWithResolvers<void> }

const listingOf = keptForConnection((): { open?: Listing; result?: Promise<ServerIconEntry[]> } => ({}))

/** The icons that the server keeps, by their ids. */
export async function listServerIcons(session: Session): Promise<ServerIconList> {
  const kept = listingOf(session)
  kept.result ??= requestIconFileList(session).finally(() => {
    kept.result = undefined
  })
  const { virtualserver_unique_identifier: serverUniqueId = '' } = session.model.serverProperties
  return { serverUniqueId, icons: await kept.result }
}

async function requestIconFileList(session: Session): Promise<ServerIconEntry[]> {
  const client = session.service.requireConnectedClient()
  const { signal } = session.model.connection
  const kept = listingOf(session)
  const listing: Listing = { icons: new Map(), ended: Promise.withResolvers() }
  const fail = () => listing.ended.reject(new Failure('disconnect.notice.disconnectedLog'))
  kept.open = listing
  signal.addEventListener('abort', fail)
  try {
    // The list is complete when the server says so, which may be after its answer.
    const command = client.execCommandWithResponse('ftgetfilelist', { path: FOLDER, cid: 0, cpw: '' })
    await Promise.all([command, waitAtMost(LIST_MS, listing.ended.promise)])
  } catch (error) {
    if (!meansNoIcons(error)) throw error
  } finally {
    kept.open = undefined
    signal.removeEventListener('abort', fail)
    listing.ended.resolve()
  }
  return [...listing.icons.values()].sort((a, b) => a.id - b.id)
}

const meansNoIcons = (error: unknown) =>
  isEmptyOrPartialListError(error) || commandErrorId(error) === ERROR_INSUFFICIENT_PERMISSIONS

export function captureIconFileListEntry(session: Session, row: NotifyRow): void {
  const icons = listingOf(session).open?.icons
  const [, number] = /^\/?icon_(-?\d+)$/i.exec(row.name ?? '') ?? []
  const id = parseUnsignedIconId(number)
  if (!icons || !isOfIcons(row) || isLocalIcon(id) || icons.size >= MOST_ICONS) return
  icons.set(id, { id, size: Math.max(0, parseInteger(row.size, 0)) })
}

export function finishIconFileList(session: Session, row: NotifyRow): void {
  if (isOfIcons(row)) listingOf(session).open?.ended.resolve()
}

/** People may look at the files of a channel meanwhile. */
const isOfIcons = ({ path = '' }: NotifyRow) => path === '' || withoutTrailingSlash(path) === FOLDER
