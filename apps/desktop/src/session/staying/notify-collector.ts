import { Failure } from '../../i18n/failure.ts'
import type { CommandValues } from '../../protocol/command.ts'
import { isEmptyOrPartialListError } from '../../protocol/errors.ts'
import { dedupeNotifyRows, type NotifyRow, restoreFirstField } from '../../protocol/rows.ts'
import { requireConnectedClient } from '../clients/own-client.ts'
import { keptForTab } from '../kept.ts'
import type { CollectOptions, Session } from '../session.ts'
import { waitAtMost } from '../time-limit.ts'

/** The rows for one running command, and the moment when it has its answer. */
type Bucket = { rows: NotifyRow[]; ended: PromiseWithResolvers<void> }

/** By the name of a notification, or '=' and a field of a reply that has no name. */
const bucketsOf = keptForTab(() => new Map<string, Bucket>())

/** The field by which each row of our own servers says whom it is about. Others may name it in the first row alone. */
const ABOUT = new Map([
  ['notifyservergroupclientlist', 'sgid'],
  ['notifyclientdbinfo', 'cldbid'],
  ['clientdbinfo', 'cldbid'],
])

/** Servers answer many queries with notifications. Their rows go to the command that asked. */
export async function execCommandCollectingNotifies(
  session: Session,
  name: string,
  values: CommandValues | CommandValues[] = {},
  { notifications = [name], switches, timeoutMs = 10_000, swallowEmpty = true }: CollectOptions = {},
): Promise<NotifyRow[]> {
  const client = requireConnectedClient(session.model)
  const keys = client.isOnOwnServer ? notifications.map((key) => keyAbout(key, values)) : notifications
  const buckets = bucketsOf(session)
  const runningForKeys = () => keys.map((key) => buckets.get(key)).find((bucket) => bucket)
  const until = performance.now() + timeoutMs
  // Two queries that wait for the same notification would each get both answers.
  for (let other = runningForKeys(); other; other = runningForKeys()) {
    await waitAtMost(until - performance.now(), other.ended.promise)
    // Where one gets no answer, those behind it do not each wait in turn.
    if (performance.now() >= until) throw new Failure('commandError.timeout', { command: name })
  }
  if (session.model.client !== client) throw new Failure('connection.notConnected')
  const bucket: Bucket = { rows: [], ended: Promise.withResolvers() }
  for (const key of keys) buckets.set(key, bucket)
  try {
    const options = { switches, timeoutMs: until - performance.now() }
    const answer = await client.execCommandWithResponse(name, values, options)
    return dedupeNotifyRows(bucket.rows.length ? bucket.rows : answer.filter((row) => !isStatus(row)))
  } catch (error) {
    if (!swallowEmpty || !isEmptyOrPartialListError(error)) throw error
    return dedupeNotifyRows(bucket.rows)
  } finally {
    for (const key of keys) buckets.delete(key)
    bucket.ended.resolve()
  }
}

export function pushNotifyCollectorRow(session: Session, given: NotifyRow, command: string): void {
  const buckets = bucketsOf(session)
  if (buckets.size === 0) return
  const nameless = command === '' ? given : restoreFirstField(command, given)
  const row = nameless ?? given
  const named = () => new Set([command, keyAbout(command, row)])
  const keys = nameless ? Object.keys(row).map((field) => `=${field}`) : named()
  for (const key of keys) buckets.get(key)?.rows.push(row)
}

/** Questions about different ones do not wait for each other. */
function keyAbout(notification: string, row: object): string {
  const field = ABOUT.get(notification)
  return field ? `${notification} ${Object(row)[field]}` : notification
}

const STATUS_KEYS = ['return_code', 'id', 'error_id', 'msg', 'error_msg', 'extra_msg']

/** A success without rows gives its own status row, which is no entry of any list. */
function isStatus(row: NotifyRow): boolean {
  return Object.keys(row).every((key) => STATUS_KEYS.includes(key))
}
