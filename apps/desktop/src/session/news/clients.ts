import type { ClientEnterInfo } from '../../protocol/client-events.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger } from '../../protocol/values.ts'
import { newClientEntry, storeClient, withClientProperties } from '../clients/entry.ts'
import { ownClientId } from '../clients/own-client.ts'
import {
  CLIENT_TYPE_MUSIC_BOT,
  isDuradAroClient,
  isVisibleVoiceClient,
  resolveClientTypeFromParams,
} from '../clients/types.ts'
import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import { clearRemoteTalkingOutsideOwnChannel, forgetClientLamps, putOutLamps } from '../lamps/talking.ts'
import type { SessionModel } from '../model/model.ts'
import { requestTreeRebuild } from '../tree/rebuild.ts'
import { markClientType } from './music-bots.ts'

/** Who has left since the server was last asked for everybody. */
export const goneLately = keptForConnection(() => new Set<number>())

/** Somebody comes into view. */
export function captureClientEntry(session: SessionCore, row: NotifyRow): void {
  const { model, followers } = session
  const id = parseInteger(row.clid, 0)
  if (id <= 0) return
  const type = markClientType(model, id, resolveClientTypeFromParams(row))
  if (!isVisibleVoiceClient(type)) return
  const channelID = parseBigIntId(row.ctid ?? row.cid)
  noteChannelOf(model, id, channelID)
  const previous = model.clientMap.get(id)
  const unnamed = newClientEntry(id)
  const entered = { ...unnamed, ...previous, nickname: unnamed.nickname, channelID, type }
  storeClient(model, withClientProperties(entered, row) ?? entered)
  requestTreeRebuild(session)
  if (previous && previous.channelID !== channelID) followers.tell('channelChanged', previous.channelID)
  if (channelID !== 0n) followers.tell('channelChanged', channelID)
  followers.tell('clientChanged', id)
}

/** Servers give the id of whoever has left to the next one, who inherits nothing. */
export function forgetPredecessor(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const id = parseInteger(row.clid, 0)
  const uid = row.client_unique_identifier?.trim()
  const known = model.clientMap.get(id)?.uid || model.clientProperties.get(id)?.client_unique_identifier
  if (known && uid && known.trim() !== uid) removeClientEntry(session, row)
}

/** Takes over what lists tell; the rest of the entry stays. */
export function storeListedClient(session: SessionCore, info: ClientEnterInfo): void {
  const { model } = session
  forgetPredecessor(session, { clid: String(info.id), client_unique_identifier: info.uid })
  const previous = model.clientMap.get(info.id)
  const properties = model.clientProperties.get(info.id)
  // Lists lack the exact type, which only the full row of the client has told.
  const told = resolveClientTypeFromParams({ ...properties, client_type: String(info.type) })
  const isMusicBot = isDuradAroClient(model, info.id)
  const type = markClientType(model, info.id, isMusicBot ? CLIENT_TYPE_MUSIC_BOT : told)
  if (!isVisibleVoiceClient(type)) return
  const channelID = info.channelID || (previous?.channelID ?? 0n)
  noteChannelOf(model, info.id, channelID)
  storeClient(model, {
    ...newClientEntry(info.id),
    talkPower: info.talkPower,
    ...previous,
    nickname: info.nickname,
    uid: info.uid.trim() || (previous?.uid ?? ''),
    serverGroups: info.serverGroups,
    channelID,
    type,
    country: previous?.country || (properties?.client_country ?? '').trim(),
  })
}

/** Somebody changes the channel. Whoever talks elsewhere is not heard here. */
export function moveClient(session: SessionCore, row: NotifyRow): void {
  const { model, followers } = session
  const id = parseInteger(row.clid, 0)
  const channelID = parseBigIntId(row.ctid)
  const previous = model.clientMap.get(id)
  model.unresolvedClientChannels.delete(id)
  if (id === ownClientId(model)) {
    model.ownChannelId = channelID
    clearRemoteTalkingOutsideOwnChannel(session)
  } else if (previous?.channelID === model.ownChannelId && channelID !== model.ownChannelId) {
    putOutLamps(session, id)
  }
  if (!previous) return
  model.clientMap.set(id, { ...previous, channelID })
  requestTreeRebuild(session)
  followers.tell('channelChanged', previous.channelID)
  followers.tell('channelChanged', channelID)
  followers.tell('clientChanged', id)
}

export function removeClientEntry(session: SessionCore, row: NotifyRow): void {
  const { model, followers } = session
  const id = parseInteger(row.clid, 0)
  const client = model.clientMap.get(id)
  goneLately(session).add(id)
  forgetClientLamps(session, id)
  for (const known of [
    model.clientMap,
    model.clientProperties,
    model.clientVisualState,
    model.clientRecordingState,
    model.unresolvedClientChannels,
    model.queryClientIds,
    model.musicClientIds,
    ...model.keptByClient,
  ]) {
    known.delete(id)
  }
  if (id > 0) requestTreeRebuild(session)
  if (client) followers.tell('channelChanged', client.channelID)
  followers.tell('clientLeft', id)
}

/** Nobody tells any more who comes and goes there. */
export function forgetPeopleInChannel(session: SessionCore, row: NotifyRow): void {
  const channelId = parseBigIntId(row.cid)
  if (channelId === 0n) return
  for (const { id, channelID } of session.model.clientMap.values()) {
    if (channelID === channelId) removeClientEntry(session, { clid: String(id) })
  }
}

function noteChannelOf({ unresolvedClientChannels }: SessionModel, id: number, channelID: bigint): void {
  if (channelID === 0n) unresolvedClientChannels.add(id)
  else unresolvedClientChannels.delete(id)
}
