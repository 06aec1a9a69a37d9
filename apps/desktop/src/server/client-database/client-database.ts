/*
 * Lists, searches, reads and deletes entries of the server's client database. Listing walks
 * through pages and merges them by database id. A search gets ids first and then reads each person
 * through getClientDbInfo. Both ways end in mapClientDbRow, which drops rows without a positive id
 * and evens out the field names. Deleting goes straight to the connected client and leaves a line
 * in the event log.
 */
import type {
  ClientDbEntry,
  FindClientDbRequest,
  ListClientDbRequest,
} from '@brondal/shared/client-database/records.ts'
import { ASKED_AT_ONCE, sideBySide } from '@brondal/shared/side-by-side.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/**
 * Checked between pages and not within one, so the last page may go beyond it: with a duration of
 * 300 the seventh page brings the list to 2100.
 */
const MOST_LISTED = 2_000
const MOST_FOUND = 50

/** Everybody whom the server has ever seen, page by page. */
export async function listClientDb(
  { service }: Session,
  { start, duration }: ListClientDbRequest,
): Promise<ClientDbEntry[]> {
  // Keyed by database id, so that somebody who turns up on two pages is listed once, at the first
  // place.
  const entries = new Map<number, ClientDbEntry>()
  for (let next = start; entries.size < MOST_LISTED; next += duration) {
    const rows = await service.execCommandCollectingNotifies(
      'clientdblist',
      { start: next, duration },
      { notifications: ['notifyclientdblist', 'clientdblist'], timeoutMs: 20_000 },
    )
    const page = rows.map(mapClientDbRow).filter((entry) => entry !== undefined)
    // The size before the page is merged. If it is the same afterwards, the page held nobody new.
    const { size } = entries
    for (const entry of page) entries.set(entry.clientDatabaseId, entry)
    // A server that does not know of pages sends the same one again.
    if (page.length < duration || entries.size === size) break
  }
  return [...entries.values()]
}

/** The first of those who match. The search itself tells only their ids. */
export async function findClientDb(
  session: Session,
  { pattern, byUniqueId }: FindClientDbRequest,
): Promise<ClientDbEntry[]> {
  // A blank pattern never reaches the server and finds nobody.
  const wanted = pattern.trim()
  if (!wanted) return []
  const rows = await session.service.execCommandCollectingNotifies(
    'clientdbfind',
    { pattern: wanted },
    {
      notifications: ['notifyclientdbfind', 'clientdbfind'],
      switches: byUniqueId ? ['uid'] : [],
      timeoutMs: 12_000,
    },
  )
  // Duplicates go before the cut to MOST_FOUND, so a repeated id doesn't use up one of the 50
  // places. A Set keeps the order in which the server named them.
  const ids = new Set(rows.map(databaseIdOf).filter((id) => id > 0))
  // Filled by place and not by push, so the order of the search holds even when the answers come
  // in another order. People without an answer leave a gap, which the filter at the end removes.
  const found: (ClientDbEntry | undefined)[] = []
  await sideBySide([...ids].slice(0, MOST_FOUND).entries(), ASKED_AT_ONCE, async ([place, id]) => {
    found[place] = await getClientDbInfo(session, id)
  })
  return found.filter((entry) => entry !== undefined)
}

export async function getClientDbInfo(
  { service }: Session,
  clientDatabaseId: number,
): Promise<ClientDbEntry | undefined> {
  const cldbid = String(clientDatabaseId)
  const [row] = await service.execCommandCollectingNotifies(
    'clientdbinfo',
    { cldbid },
    { notifications: ['notifyclientdbinfo', 'clientdbinfo'] },
  )
  // The id that was asked for overrides the row's own, because an answer may come without it and
  // mapClientDbRow would then drop the row. No row at all gives undefined.
  return row && mapClientDbRow({ ...row, cldbid })
}

export async function deleteClientDb({ service }: Session, clientDatabaseId: number): Promise<void> {
  await service.requireConnectedClient().execCommand('clientdbdelete', { cldbid: clientDatabaseId })
  // Reached only when the command has succeeded. A refusal rejects before anything is logged.
  service.pushEvent(t('clientDatabase.deleted', { id: clientDatabaseId }), 'info')
}

/** Servers name the fields in several ways. undefined for a row without an id. */
export function mapClientDbRow(row: NotifyRow): ClientDbEntry | undefined {
  const clientDatabaseId = databaseIdOf(row)
  // parseInteger falls back to 0 for an absent id, so this one check covers absent, zero and
  // negative ids.
  if (clientDatabaseId <= 0) return undefined
  return {
    clientDatabaseId,
    nickname: row.client_nickname ?? row.nickname ?? '',
    uniqueId: (row.client_unique_identifier ?? row.uid ?? '').trim(),
    created: parseInteger(row.client_created ?? row.created, 0),
    lastConnected: parseInteger(row.client_lastconnected ?? row.lastconnected, 0),
    totalConnections: parseInteger(row.client_totalconnections ?? row.totalconnections, 0),
    lastIp: (row.client_lastip ?? row.lastip ?? '').trim() || undefined,
    description: (row.client_description ?? '').trim() || undefined,
  }
}

const databaseIdOf = (row: NotifyRow) => parseInteger(row.cldbid ?? row.client_database_id ?? row.cdb_id, 0)
