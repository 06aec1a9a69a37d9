import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { ServerLogPage, ServerLogQuery } from '@brondal/shared/server-log/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseTime } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** The newest events that the server has noted, or those before a page. */
export async function viewServerLog(
  { service }: Session,
  { lines, instance, beginPosition }: ServerLogQuery,
): Promise<ServerLogPage> {
  const values = {
    limit: lines,
    instance,
    end: beginPosition === undefined ? undefined : Math.max(0, beginPosition - 1),
  }
  const rows = await service.execCommandCollectingNotifies('logquery', values, {
    notifications: ['notifylogquery'],
    timeoutMs: 12_000,
  })
  const times = rows.map(timeOf).filter((time) => time > 0)
  return {
    lines: rows.map(formatLogRow),
    lastPosition: times.reduce((oldest, time) => Math.min(oldest, time), times[0] ?? 0),
  }
}

const timeOf = ({ timestamp }: NotifyRow) => parseTime(timestamp)

const OWN_PLACE = ['timestamp', 'action', 'invoker_nickname', 'invoker_database_id', 'sid', 'return_code']

/** An event as one line: when, how bad, what, who, and whatever else the server tells of it. */
export function formatLogRow(row: NotifyRow): string {
  const { action = '', invoker_nickname: invoker } = row
  const details = Object.entries(row)
    .filter(([key, value]) => value && !OWN_PLACE.includes(key))
    .map(([key, value]) => `${key}=${value}`)
  const event = [action + (invoker ? ` — ${invoker}` : ''), ...details].join(' ')
  // A reason with a line break in it must not write events of its own.
  return `[${formatTime(timeOf(row))}][${levelOf(action)}] ${asPartOfLine(event)}`
}

/** In UTC, as server logs are kept. */
const formatTime = (time: number) =>
  time > 0 ? new Date(time).toISOString().slice(0, 23).replace('T', ' ') : ''

function levelOf(action: string): 'ERROR' | 'WARN' | 'INFO' {
  if (/error|failed|ban|kick/i.test(action)) return 'ERROR'
  return /warn/i.test(action) ? 'WARN' : 'INFO'
}
