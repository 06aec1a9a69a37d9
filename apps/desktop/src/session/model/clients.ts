/*
 * Keeps the session's record of who is in view, fed by rows of people who enter, by entries of the
 * client list and by detail answers. Every path that stores a new or updated person first settles
 * the type through `markClientType` and stops there if it is not a visible voice client. Ids
 * without a channel wait in `unresolvedClientChannels` until `resolveMissingClientChannels` asks
 * the server about each of them. The methods reach one another through `service`, so they work
 * only once they have been assigned to it.
 */
import { queryClientInfo } from '../../protocol/commands.ts'
import { parseBigIntId, parseInteger } from '../../protocol/values.ts'
import { mergeClientProperties, newClientEntry, storeClient, withClientProperties } from '../clients/entry.ts'
import {
  CLIENT_TYPE_MUSIC_BOT,
  CLIENT_TYPE_QUERY,
  isDuradAroClient,
  isVisibleVoiceClient,
  looksLikeDuradAroProperties,
  resolveClientTypeFromParams,
} from '../clients/types.ts'
import type { SessionCore, SessionPart } from '../core.ts'

export function createClientModel({ model, service, followers }: SessionCore) {
  // Works both ways: somebody stored with channel 0 and later with 7 must leave the set again, or
  // the server would be asked about them for nothing.
  function noteChannelOf(clientId: number, channelID: bigint): void {
    if (channelID === 0n) model.unresolvedClientChannels.add(clientId)
    else model.unresolvedClientChannels.delete(clientId)
  }

  return {
    captureClientEntry(row) {
      const id = parseInteger(row.clid, 0)
      if (id <= 0) return
      // The type is noted before the visibility check, so an id turned away below can still stand
      // in `queryClientIds` or `musicClientIds`.
      const type = service.markClientType(id, resolveClientTypeFromParams(row))
      if (!isVisibleVoiceClient(type)) return
      const channelID = parseBigIntId(row.ctid ?? row.cid)
      noteChannelOf(id, channelID)
      const previous = model.clientMap.get(id)
      const unnamed = newClientEntry(id)
      // The order of the spreads decides: earlier knowledge covers the blank entry, but the
      // nickname goes back to the blank one, so an old name does not linger when the row brings
      // none.
      const entered = { ...unnamed, ...previous, nickname: unnamed.nickname, channelID, type }
      storeClient(model, withClientProperties(entered, row) ?? entered)
      service.requestTreeRebuild()
      // A move from channel 3 to 7 tells both, first 3 and then 7. Somebody seen for the first
      // time in 7 tells only 7.
      if (previous && previous.channelID !== channelID) {
        followers.tell('channelChanged', previous.channelID)
      }
      if (channelID !== 0n) followers.tell('channelChanged', channelID)
      followers.tell('clientChanged', id)
    },

    // Ends what is kept of an id when its uid shows that it now belongs to somebody else. With
    // either uid missing there is no proof, and everything stays.
    forgetPredecessor(clientId, uid = '') {
      const known =
        model.clientMap.get(clientId)?.uid || model.clientProperties.get(clientId)?.client_unique_identifier
      if (!known || !uid.trim() || known.trim() === uid.trim()) return
      service.forgetClientLamps(clientId)
      service.removeClientEntry({ clid: String(clientId) })
    },

    storeListedClient(info) {
      service.forgetPredecessor(info.id, info.uid)
      const previous = model.clientMap.get(info.id)
      const properties = model.clientProperties.get(info.id)
      // Lists and events lack the exact type, which only the full row of the client has told.
      const told = resolveClientTypeFromParams({ ...properties, client_type: String(info.type) })
      const isMusicBot = isDuradAroClient(model, info.id)
      const type = service.markClientType(info.id, isMusicBot ? CLIENT_TYPE_MUSIC_BOT : told)
      if (!isVisibleVoiceClient(type)) return
      // A listed channel of 0 is falsy and does not wipe a known one: 0 after 7 keeps 7. Only
      // without an earlier channel does the client become unresolved.
      const channelID = info.channelID || (previous?.channelID ?? 0n)
      noteChannelOf(info.id, channelID)
      // Talk power stands before `previous`, so the list fills it in for newcomers only; nickname
      // and groups stand after it, so the list wins. No tree rebuild is requested here.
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
    },

    removeClientEntry(row) {
      const id = parseInteger(row.clid, 0)
      // Read before the loop, which deletes the entry: its channel is still needed to tell the
      // followers.
      const client = model.clientMap.get(id)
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
      if (id > 0) service.requestTreeRebuild()
      if (client) followers.tell('channelChanged', client.channelID)
      followers.tell('clientLeft', id)
    },

    // A music bot stays one: once its id is in `musicClientIds`, a later row with an ordinary type
    // still returns the bot type, until the client is removed.
    markClientType(clientId, type) {
      if (type === CLIENT_TYPE_QUERY) {
        model.queryClientIds.add(clientId)
        return type
      }
      const isMusicBot =
        type === CLIENT_TYPE_MUSIC_BOT ||
        model.musicClientIds.has(clientId) ||
        looksLikeDuradAroProperties(model.clientProperties.get(clientId) ?? {})
      if (!isMusicBot) return type
      model.musicClientIds.add(clientId)
      model.queryClientIds.delete(clientId)
      return CLIENT_TYPE_MUSIC_BOT
    },

    promoteDuradAroFromDetails(clientId, row) {
      if (isDuradAroClient(model, clientId)) return true
      const isMusicBot =
        resolveClientTypeFromParams(row) === CLIENT_TYPE_MUSIC_BOT || looksLikeDuradAroProperties(row)
      if (!isMusicBot) return false
      const type = service.markClientType(clientId, CLIENT_TYPE_MUSIC_BOT)
      const client = model.clientMap.get(clientId)
      if (client) {
        model.clientMap.set(clientId, { ...client, type })
        service.requestTreeRebuild()
      }
      return true
    },

    syncClientCountryOntoTree(clientId, rawCountry) {
      const client = model.clientMap.get(clientId)
      const country = rawCountry?.trim()
      // Undefined means no news, while an empty country is news and replaces the old one.
      if (!client || country === undefined || country === client.country) return
      model.clientMap.set(clientId, { ...client, country })
      service.requestTreeRebuild()
    },

    async resolveMissingClientChannels() {
      const { client } = model
      if (!client) return
      // Walks a copy, because the set changes during the loop and while answers are awaited. A
      // failed query leaves its id in the set for the next call.
      for (const clientId of [...model.unresolvedClientChannels]) {
        const details = await queryClientInfo(client, clientId).catch(() => undefined)
        if (model.client !== client) return
        // A client may have left, or told its channel, while the server answered.
        if (!details || !model.unresolvedClientChannels.has(clientId)) continue
        mergeClientProperties(model, clientId, details)
        service.promoteDuradAroFromDetails(clientId, details)
        service.syncClientCountryOntoTree(clientId, details.client_country)
        const channelID = parseBigIntId(details.ctid ?? details.cid ?? details.client_channel_id)
        // Read only after the two calls above, which may have replaced the entry. An older copy
        // would write the former type and country back.
        const entry = model.clientMap.get(clientId)
        if (channelID === 0n) continue
        model.unresolvedClientChannels.delete(clientId)
        if (entry) model.clientMap.set(clientId, { ...entry, channelID })
        service.requestTreeRebuild()
      }
    },
  } satisfies SessionPart
}
