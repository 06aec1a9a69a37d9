import { ownText } from '@brondal/shared/own-text.ts'
import { unescapeTs } from './command-text.ts'
import { withoutTrailingSlash } from './file-transfer/paths.ts'

/** One row of a reply or notification: protocol key to text. An absent key is not an empty value. */
export type NotifyRow = Record<string, string>

/** Nobody and nothing on a server has more. */
export const MOST_PROPERTIES = 500

/**
 * What is drawn for many at once. No server allows more, though each counts in its own way. Two hundred letters cost
 * nothing; a hundred names of thousands would hold up every window.
 */
const LONGEST = new Map([
  ['client_nickname', 100],
  ['invokername', 100],
  ['targetname', 100],
  ['clname', 100],
  ['sender_name', 100],
  ['client_unique_identifier', 100],
  ['invokeruid', 100],
  ['sender_unique_id', 100],
  ['virtualserver_unique_identifier', 100],
  ['channel_name', 200],
  ['virtualserver_name', 200],
  ['client_away_message', 255],
  ['client_description', 255],
  ['channel_topic', 255],
  ['client_talk_request_msg', 2_000],
  ['client_servergroups', 3_000],
  ['channel_description', 8_192],
  // A group calls it `name`, as files do, which may have longer ones.
  ['group_name', 100],
])
const SHORT = Math.min(...LONGEST.values())

const BULK_HEADER_COMMANDS = ['notifycliententerview', 'notifyclientleftview', 'notifyclientmoved']
const BULK_INHERITED_KEYS = [
  'cfid',
  'ctid',
  'reasonid',
  'reasonmsg',
  'invokerid',
  'invokername',
  'invokeruid',
]
const FILE_LIST_BULK_COMMANDS = ['notifyfilelist', 'notifyfilelistfinished']

/** The rows of a received command, whatever the connection module made of them. */
export function readRows(command: string, delivered: unknown): NotifyRow[] {
  const rows = normalizeArgs(delivered)
  if (BULK_HEADER_COMMANDS.includes(command)) inheritBulkHeaderKeys(rows)
  if (FILE_LIST_BULK_COMMANDS.includes(command)) inheritFileListBulkKeys(rows)
  return rows
}

function normalizeArgs(delivered: unknown): NotifyRow[] {
  return Array.isArray(delivered) ? delivered.map(stringifyRow) : [stringifyRow(delivered)]
}

export function stringifyRow(row: unknown): NotifyRow {
  if (typeof row !== 'object' || row === null || Array.isArray(row)) return {}
  const text: NotifyRow = {}
  let properties = 0
  // Lists have thousands of rows: this is much quicker than to go by their entries.
  for (const key in row) {
    if (++properties > MOST_PROPERTIES) break
    const value = String((row as Record<string, unknown>)[key] ?? '')
    text[key] = value.length > SHORT ? bounded(key, value) : value
  }
  return text
}

/** The value as far as it has room. */
export function bounded(key: string, value: string): string {
  const most = LONGEST.get(key)
  if (!most || value.length <= most) return value.toWellFormed()
  const part = ownText(value.slice(0, most)).toWellFormed()
  // The first digits of an id are another group.
  return key === 'client_servergroups' ? part.slice(0, part.lastIndexOf(',')) : part
}

/** Servers write what all people of a bulk share into its first row only. */
function inheritBulkHeaderKeys(rows: NotifyRow[]): void {
  carryDown(rows, BULK_INHERITED_KEYS)
}

function inheritFileListBulkKeys(rows: NotifyRow[]): NotifyRow[] {
  carryDown(rows, ['path', 'cid'])
  return rows
}

function carryDown(rows: NotifyRow[], keys: string[]): void {
  for (const key of keys) {
    let carried = ''
    for (const row of rows) {
      if (row[key]) carried = row[key]
      else if (carried) row[key] = carried
    }
  }
}

/** A reply without a command name comes under its first field, as in 'cid=5'. The row gets that field back. */
export function restoreFirstField(command: string, row: NotifyRow): NotifyRow | undefined {
  const [, key, value = ''] = /^([^ =]+)=(.*)$/s.exec(command) ?? []
  return key ? { [key]: unescapeTs(value), ...row } : undefined
}

/** An answer may come twice, as the reply and as a notification. Each entry stays once, in order. */
export function dedupeNotifyRows(rows: NotifyRow[]): NotifyRow[] {
  if (rows.length < 2) return rows
  const seen = new Set<string>()
  return rows.filter((row) => {
    // Permission headings are matched by their position: none of them may go.
    if ('group_id_end' in row || 'groupidend' in row) return true
    const identity = JSON.stringify(rowIdentity(row))
    if (seen.has(identity)) return false
    seen.add(identity)
    return true
  })
}

const ID_KEYS = ['sgid', 'cgid', 'cldbid', 'permid', 'permsid', 'permname']

function rowIdentity(row: NotifyRow): unknown {
  // Many events are about the same person or ban.
  if ('timestamp' in row) return row
  if ('banid' in row) return { banid: row.banid }
  // The first row of a group's members names the group too. Only all ids together tell the members apart.
  const ids = ID_KEYS.filter((key) => key in row).map((key) => [key, row[key]])
  if (ids.length) return ids
  if (row.name) return [row.cid, withoutTrailingSlash(row.path ?? ''), normalizeFileEntryName(row.name)]
  return row
}

/** File names that look the same are the same entry. */
function normalizeFileEntryName(name: string): string {
  return name
    .normalize('NFC')
    .replace(/[\u200B-\u200D\uFEFF]/g, '')
    .trim()
}
