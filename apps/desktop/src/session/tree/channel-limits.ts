import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { ChannelEntry } from '../model/model.ts'

/** Whether the channel takes nobody else. The family is everybody in it and in the channels below. */
export function isChannelFull(
  { raw }: ChannelEntry,
  clientCount: number,
  family: { count: number; limit: number },
): boolean {
  return clientCount >= maxClients(raw) || family.count >= family.limit
}

function maxClients(raw: NotifyRow): number {
  const isUnlimited = raw.channel_flag_maxclients_unlimited
  if (isUnlimited === undefined && raw.channel_maxclients === undefined) return Infinity
  return isSet(isUnlimited) ? Infinity : readLimit(raw.channel_maxclients ?? '0')
}

/** The most people in a channel and below it. A channel may leave that to its parent. */
export function resolveMaxFamilyClients({ raw }: ChannelEntry, maxOfParent = Infinity): number {
  if (isSet(raw.channel_flag_maxfamilyclients_unlimited)) return Infinity
  if (isSet(raw.channel_flag_maxfamilyclients_inherited)) return maxOfParent
  return readLimit(raw.channel_maxfamilyclients)
}

/** Servers write -1 for no limit. */
function readLimit(value: string | undefined): number {
  const limit = parseInteger(value, -1)
  return limit < 0 ? Infinity : limit
}

function isSet(flag = ''): boolean {
  return ['1', 'true', 'on'].includes(flag.trim().toLowerCase())
}
