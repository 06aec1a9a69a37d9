import { Failure } from '../i18n/failure.ts'
import { isEmptyOrPartialListError } from '../protocol/errors.ts'
import { dedupeNotifyRows, type NotifyRow, normalizeNotifyRows, restoreFirstField } from '../protocol/rows.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { waitAtMost } from './time-limit.ts'

/** The rows for one running command, and the moment when it has its answer. */
type Bucket = { rows: NotifyRow[]; ended: PromiseWithResolvers<void> }

/** Servers answer many queries with notifications. The collector hands those rows to the command that asked. */
export function createNotifyCollector({ model, service }: SessionCore) {
  // A key is the name of a notification, or '=' and a field of a reply that has no name.
  const buckets = new Map<string, Bucket>()

  const runningFor = (keys: string[]) => keys.map((key) => buckets.get(key)).find((bucket) => bucket)

  return {
    async execCommandCollectingNotifies(name, values = {}, options = {}) {
      const { notifications: keys = [name], switches, timeoutMs = 10_000, swallowEmpty = true } = options
      const client = service.requireConnectedClient()
      const until = Date.now() + timeoutMs
      // Two queries that wait for the same notification would each get both answers.
      for (let other = runningFor(keys); other; other = runningFor(keys)) {
        await waitAtMost(until - Date.now(), other.ended.promise)
        // Where one gets no answer, those behind it do not each wait in turn.
        if (Date.now() >= until) throw new Failure('commandError.timeout', { command: name })
      }
      if (model.client !== client) throw new Failure('connection.notConnected')
      const bucket: Bucket = { rows: [], ended: Promise.withResolvers() }
      for (const key of keys) buckets.set(key, bucket)
      try {
        const answer = await client.execCommandWithResponse(name, values, {
          switches,
          timeoutMs: until - Date.now(),
        })
        return dedupeNotifyRows(bucket.rows.length ? bucket.rows : answer.filter((row) => !isStatus(row)))
      } catch (error) {
        if (!swallowEmpty || !isEmptyOrPartialListError(error)) throw error
        return dedupeNotifyRows(bucket.rows)
      } finally {
        for (const key of keys) buckets.delete(key)
        bucket.ended.resolve()
      }
    },

    pushNotifyCollectorRow(command, value) {
      if (buckets.size === 0) return
      for (const given of normalizeNotifyRows(value)) {
        const nameless = command === '' ? given : restoreFirstField(command, given)
        const row = nameless ?? given
        const keys = nameless ? Object.keys(row).map((field) => `=${field}`) : [firstWord(command)]
        for (const key of keys) buckets.get(key)?.rows.push(row)
      }
    },
  } satisfies SessionPart
}

function firstWord(command: string): string {
  return command.trim().split(' ', 1)[0]!
}

const STATUS_KEYS = ['return_code', 'id', 'error_id', 'msg', 'error_msg', 'extra_msg']

/** A success without rows gives its own status row, which is no entry of any list. */
function isStatus(row: NotifyRow): boolean {
  return Object.keys(row).every((key) => STATUS_KEYS.includes(key))
}
