import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { ChannelEntry } from '../model.ts'
import type { Channels } from './scene.ts'

/** Whether the channel takes nobody else. The family is everybody in it and in the channels below. */
export function isChannelFull(
  channel: ChannelEntry,
  clientCount: number,
  familyCount: number,
  channelById: Channels,
): boolean {
  return (
    clientCount >= maxClients(channel.raw) || familyCount >= resolveMaxFamilyClients(channel, channelById)
  )
}

function maxClients(raw: NotifyRow): number {
  const isUnlimited = raw.channel_flag_maxclients_unlimited
  if (isUnlimited === undefined && raw.channel_maxclients === undefined) return Infinity
  return isSet(isUnlimited) ? Infinity : readLimit(raw.channel_maxclients ?? '0')
}

function resolveMaxFamilyClients(
  channel: ChannelEntry,
  channelById: Channels,
  seen = new Set<ChannelEntry>(),
): number {
  const { raw, parentID } = channel
  if (isSet(raw.channel_flag_maxfamilyclients_unlimited)) return Infinity
  if (!isSet(raw.channel_flag_maxfamilyclients_inherited)) return readLimit(raw.channel_maxfamilyclients)
  const parent = parentID === 0n ? undefined : channelById.get(parentID)
  if (!parent || seen.has(parent)) return Infinity
  return resolveMaxFamilyClients(parent, channelById, seen.add(channel))
}

/** Servers write -1 for no limit. */
function readLimit(value: string | undefined): number {
  const limit = parseInteger(value, -1)
  return limit < 0 ? Infinity : limit
}

function isSet(flag = ''): boolean {
  return ['1', 'true', 'on'].includes(flag.trim().toLowerCase())
}
