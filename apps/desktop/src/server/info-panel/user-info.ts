/*
 * Builds the record that the info panel shows of one client from what the session model already
 * holds, without asking the server. describeClient joins the client entry with its raw property
 * row and looks up the names of channel and groups, while the helpers turn texts of that row into
 * a ping, an uptime and a forum account. What is missing becomes a translated "unknown", an empty
 * text, null or undefined, depending on the field.
 */
import type { UserInfo } from '@brondal/shared/info-panel/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseInteger } from '../../protocol/values.ts'
import { parseClientBadgesProperty } from '../../session/clients/badges.ts'
import type { ClientEntry, SessionModel } from '../../session/model/model.ts'
import { formatUptimeSeconds } from '../../session/news/uptime.ts'
import { shownChannelName } from './channel-info.ts'

/** What the info panel shows of a client. */
export function describeClient(client: ClientEntry, model: SessionModel, isOwnClient: boolean): UserInfo {
  const { channelGroupId } = client
  const unknown = t('info.unknown')
  // A client without properties yet gets an empty row, so each field below falls back by itself.
  const properties = model.clientProperties.get(client.id) ?? {}
  // The server's clock may be another one than ours.
  const since = properties.connected_since ?? properties.client_lastconnected
  // In seconds, with 0 for a time that is not known; negative values count as 0 too.
  const lastConnectedAt = Math.max(0, parseInteger(since, 0))
  const channel = model.channelMap.get(client.channelID)
  const channelGroup = model.channelGroups.get(channelGroupId)?.name
  return {
    id: `u-${client.id}`,
    nickname: client.nickname,
    isOwnClient,
    databaseId: parseInteger(properties.client_database_id, 0) || undefined,
    channelName: channel ? shownChannelName(channel) : unknown,
    ping: parseClientPing(properties),
    description: properties.client_description ?? '',
    talkRequest: client.talkRequest,
    talkRequestMessage: client.talkRequestMessage,
    country: client.country || unknown,
    version: properties.client_version || unknown,
    platform: properties.client_platform?.trim() || undefined,
    onlineSince: formatClientOnlineSince(lastConnectedAt),
    lastConnectedAt: lastConnectedAt || undefined,
    badges: parseClientBadgesProperty(properties.client_badges),
    serverGroups: client.serverGroups.map((id) => model.serverGroups.get(Number(id))?.name ?? id),
    channelGroup: channelGroup ?? (channelGroupId > 0 ? String(channelGroupId) : unknown),
    forumAccount: forumAccount(properties),
    uniqueId: client.uid || undefined,
    avatarHash: properties.client_flag_avatar?.trim() || undefined,
    isRecording: model.clientRecordingState.get(client.id) === true,
  }
}

/** In whole milliseconds. Some servers tell fractions of a second. */
export function parseClientPing({ connection_ping, client_ping }: NotifyRow): number | null {
  // The fallback is -1, so that a real ping of 0 is kept and only a missing one becomes null.
  const ping = parseFloatValue(connection_ping ?? client_ping, -1)
  if (ping < 0) return null
  // Below 1 it counts as seconds: 0.042 becomes 42, and 42.4 becomes 42 as well.
  return Math.round(ping < 1 ? ping * 1_000 : ping)
}

function formatClientOnlineSince(lastConnectedAt: number): string {
  // Negative when the server's clock is ahead of ours, which then reads as unknown.
  const seconds = Date.now() / 1_000 - lastConnectedAt
  return lastConnectedAt === 0 || seconds < 0 ? t('info.unknown') : formatUptimeSeconds(seconds)
}

function forumAccount(properties: NotifyRow): string | undefined {
  const id = parseInteger(properties.client_duderav_id, 0)
  const flags = parseInteger(properties.client_duderav_flags, 0)
  if (id <= 0) return undefined
  const name = properties.client_duderav_name || `Brondal Forum #${id}`
  // The flags are single bits, so 6 adds both suffixes, and 4 only the second.
  return `${name}${flags & 2 ? ' (Stuff)' : ''}${flags & 4 ? ' (Premium)' : ''}`
}
