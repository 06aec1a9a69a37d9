import { Failure } from '../../i18n/failure.ts'
import { MOST_PROPERTIES, type NotifyRow } from '../../protocol/rows.ts'
import type { SessionModel } from './model.ts'

/** Ten thousand people in thousands of channels take less. */
const MOST_KEPT = 64_000_000

/** What a server tells, we keep until it says otherwise. One that never stops would take all memory there is. */
export function endWhenTooMuchIsKept(model: SessionModel): void {
  const people = model.clientMap.weight + model.clientProperties.weight + model.clientVisualState.weight
  const groups = model.serverGroups.weight + model.channelGroups.weight
  if (people + groups + model.channelMap.weight < MOST_KEPT) return
  model.client?.giveUp(new Failure('connectionEnd.tooMuch'))
}

/** All that is known of somebody or something, with what is new. */
export function mergeRow(known: NotifyRow | undefined, news: NotifyRow): NotifyRow {
  const merged = { ...known, ...news }
  return Object.keys(merged).length > MOST_PROPERTIES ? (known ?? {}) : merged
}
