import { type NotifyRow, restoreFirstField } from '../../protocol/rows.ts'
import {
  isTeamSpeakFlagSet,
  parseBigIntId,
  parseInteger,
  parseOptionalChannelId,
  parseUnsignedIconId,
} from '../../protocol/values.ts'
import type { SessionCore } from '../core.ts'
import { mergeRow } from '../model/kept-limit.ts'
import type { ChannelEntry, SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { rebuildTree, requestTreeRebuild } from '../tree/rebuild.ts'

/** Takes over what the server says of a channel. */
export function captureChannelListEntry(session: SessionCore, row: NotifyRow): void {
  const { model, followers } = session
  const id = parseBigIntId(row.cid)
  const previous = model.channelMap.get(id)
  const channel = id === 0n ? undefined : readChannel(id, row, previous)
  if (!channel) return
  // The first list may come in any order: its channels are placed as they say.
  if (model.channelsInitialized) applyChannelMoveOrder(model.channelMap, channel)
  else model.channelMap.set(id, channel)
  if (!previous || isDrawnDifferently(previous, channel)) requestTreeRebuild(session)
  followers.tell('channelChanged', id)
}

export function captureChannelMoved(session: SessionCore, row: NotifyRow): void {
  const order = row.order ?? row.channel_order
  captureChannelListEntry(session, order === undefined ? row : { ...row, channel_order: order })
}

/** Descriptions and channel details may come with an outdated place. They never move a channel. */
export function captureChannelDescription(session: SessionCore, row: NotifyRow): void {
  const { cpid: _cpid, pid: _pid, channel_order: _channelOrder, order: _order, ...properties } = row
  captureChannelListEntry(session, properties)
}

/** Answers of many kinds describe a channel, also those without a name. */
export function captureChannelInfoLikeCommand(session: SessionCore, given: NotifyRow, command: string): void {
  const row = restoreFirstField(command, given)
  const isKnown = row && session.model.channelMap.has(parseBigIntId(row.cid))
  if (isKnown && describesChannel(command, given)) captureChannelDescription(session, row)
}

export function removeAnnouncedChannel(session: Session, row: NotifyRow): void {
  const { channelMap } = session.model
  const channel = channelMap.get(parseBigIntId(row.cid))
  if (!channel) return
  closeGap(channelMap, channel)
  channelMap.delete(channel.id)
  requestTreeRebuild(session)
}

/** Only the first list is waited for. */
export function markChannelListFinished(session: Session): void {
  const { model } = session
  const isFirst = !model.channelsInitialized
  model.channelsInitialized = true
  if (isFirst) rebuildTree(session)
  else requestTreeRebuild(session)
}

/** Puts a channel where it says that it stands, and mends the order of its old and its new neighbours. */
function applyChannelMoveOrder(map: SessionModel['channelMap'], channel: ChannelEntry): void {
  const { id, parentID, order } = channel
  const previous = map.get(id)
  if (previous?.parentID !== parentID || previous.order !== order) {
    if (previous) closeGap(map, previous)
    const follower = map.follower(parentID, order, id)
    if (follower) map.set(follower.id, { ...follower, order: id })
  }
  map.set(id, channel)
}

function closeGap(map: SessionModel['channelMap'], { id, parentID, order }: ChannelEntry): void {
  const follower = map.follower(parentID, id, id)
  if (follower) map.set(follower.id, { ...follower, order })
}

function readChannel(id: bigint, row: NotifyRow, previous?: ChannelEntry): ChannelEntry | undefined {
  const parentID = readPlace(row.cpid ?? row.pid, previous?.parentID)
  const order = readPlace(row.channel_order ?? row.order, previous?.order)
  if (parentID === undefined || order === undefined) return undefined
  const { password = false, name = '', description = '', neededTalkPower = 0, iconId = 0 } = previous ?? {}
  const flag = row.channel_flag_password
  const talkPower = row.channel_needed_talk_power
  const icon = row.channel_icon_id
  return {
    id,
    parentID,
    order,
    password: flag === undefined ? password : isTeamSpeakFlagSet(flag),
    name: row.channel_name ?? name,
    description: row.channel_description ?? description,
    neededTalkPower: talkPower === undefined ? neededTalkPower : parseInteger(talkPower, 0),
    iconId: icon === undefined ? iconId : parseUnsignedIconId(icon),
    raw: mergeRow(previous?.raw, row),
  }
}

function readPlace(sent: string | undefined, known = 0n): bigint | undefined {
  if (sent === undefined) return known
  return sent.trim() ? parseOptionalChannelId(sent) : 0n
}

const CHANNEL_INFO_KEYS = [
  'channel_name',
  'channel_description',
  'channel_topic',
  'channel_flag_permanent',
  'channel_flag_semi_permanent',
  'channel_delete_delay',
  'channel_maxclients',
]

function describesChannel(command: string, row: NotifyRow): boolean {
  return /^(cid=|channel_)/.test(command) || CHANNEL_INFO_KEYS.some((key) => key in row)
}

const DRAWN_FIELDS = ['name', 'password', 'neededTalkPower', 'iconId', 'order', 'parentID'] as const
const CHANNEL_LIMIT_RAW_KEYS = [
  'channel_maxclients',
  'channel_flag_maxclients_unlimited',
  'channel_maxfamilyclients',
  'channel_flag_maxfamilyclients_unlimited',
  'channel_flag_maxfamilyclients_inherited',
]

function isDrawnDifferently(previous: ChannelEntry, next: ChannelEntry): boolean {
  return (
    DRAWN_FIELDS.some((field) => previous[field] !== next[field]) ||
    CHANNEL_LIMIT_RAW_KEYS.some((key) => (previous.raw[key] ?? '') !== (next.raw[key] ?? ''))
  )
}
