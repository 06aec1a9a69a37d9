import { Refusal } from '../errors.ts'
import { mustHave } from '../world/permissions.ts'
import { wholeNumber } from '../world/values.ts'
import type { Commands } from './command.ts'

export const serverLog: Commands = {
  /** The newest events first, from `end` on back into the past. */
  logquery: ({ world, client, row, reply }) => {
    // This is the only server here, and has no other log than its own.
    const isOfInstance = row.instance === '1'
    mustHave(world, client, isOfInstance ? 'b_serverinstance_log_view' : 'b_virtualserver_log_view')
    const end = row.end === undefined ? Number.POSITIVE_INFINITY : wholeNumber(row.end)
    const events = world.log
      .filter(({ timestamp }) => timestamp <= end)
      .slice(-wholeNumber(row.limit ?? '100', 1, 1000))
      .reverse()
    if (events.length === 0 || isOfInstance) throw new Refusal('emptyResult')
    reply(
      events.map(({ timestamp, action, invokerName, invokerId, details }) => ({
        timestamp,
        invoker_database_id: invokerId,
        invoker_nickname: invokerName,
        action,
        ...details,
      })),
      'notifylogquery',
    )
  },
}
