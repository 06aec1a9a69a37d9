import type { z } from 'zod'
import { about } from '../about/messages.ts'
import { audio } from '../audio/messages.ts'
import { avatars } from '../avatars/messages.ts'
import { bans } from '../bans/messages.ts'
import { bookmarks } from '../bookmarks/messages.ts'
import { channelDescription } from '../channel-description/messages.ts'
import { channelEdit } from '../channel-edit/messages.ts'
import { channelFiles } from '../channel-files/messages.ts'
import { channelTree } from '../channel-tree/messages.ts'
import { channels } from '../channels/messages.ts'
import { chat } from '../chat/messages.ts'
import { clientDatabase } from '../client-database/messages.ts'
import { complaints } from '../complaints/messages.ts'
import { connect } from '../connect/messages.ts'
import { connectionInfo } from '../connection-info/messages.ts'
import { contextMenu } from '../context-menu/messages.ts'
import { eventLog } from '../event-log/messages.ts'
import { files } from '../files/messages.ts'
import { forum } from '../forum/messages.ts'
import { hotkeys } from '../hotkeys/messages.ts'
import { identity } from '../identity/messages.ts'
import { infoPanel } from '../info-panel/messages.ts'
import { language } from '../language/messages.ts'
import { links } from '../links/messages.ts'
import { logging } from '../logging/messages.ts'
import { moderation } from '../moderation/messages.ts'
import { musicBots } from '../music-bots/messages.ts'
import { nativeStatus } from '../native-status/messages.ts'
import { news } from '../news/messages.ts'
import { offlineMessages } from '../offline-messages/messages.ts'
import { ownClient } from '../own-client/messages.ts'
import { permissions } from '../permissions/messages.ts'
import { plugins } from '../plugins/messages.ts'
import { pokes } from '../pokes/messages.ts'
import { preferences } from '../preferences/messages.ts'
import { privilegeKeys } from '../privilege-keys/messages.ts'
import { queryLogins } from '../query-logins/messages.ts'
import { reports } from '../reports/messages.ts'
import { serverEdit } from '../server-edit/messages.ts'
import { serverIcons } from '../server-icons/messages.ts'
import { serverList } from '../server-list/messages.ts'
import { serverLog } from '../server-log/messages.ts'
import { serverNicknames } from '../server-nicknames/messages.ts'
import { soundPacks } from '../sound-packs/messages.ts'
import { spatialVoice } from '../spatial-voice/messages.ts'
import { combine } from '../subjects/combine.ts'
import { temporaryPasswords } from '../temporary-passwords/messages.ts'
import { theme } from '../theme/messages.ts'
import { tray } from '../tray/messages.ts'
import { updates } from '../updates/messages.ts'
import { video } from '../video/messages.ts'
import { voice } from '../voice/messages.ts'
import { watchTogether } from '../watch-together/messages.ts'
import { whisper } from '../whisper/messages.ts'
import { windows } from '../windows/messages.ts'
import type { EventOperation, Operation, RequestOperation, SendOperation } from './operation.ts'

/** Every operation between the pages and the main process, by its channel. Two subjects that claim the same one do not compile. */
export const IPC_CHANNELS = combine({
  connect,
  ownClient,
  channelTree,
  infoPanel,
  connectionInfo,
  eventLog,
  channels,
  channelEdit,
  channelDescription,
  channelFiles,
  chat,
  moderation,
  avatars,
  pokes,
  serverEdit,
  serverIcons,
  permissions,
  bans,
  clientDatabase,
  privilegeKeys,
  queryLogins,
  complaints,
  offlineMessages,
  temporaryPasswords,
  serverLog,
  musicBots,
  video,
  watchTogether,
  voice,
  audio,
  whisper,
  hotkeys,
  spatialVoice,
  soundPacks,
  identity,
  forum,
  bookmarks,
  serverNicknames,
  serverList,
  plugins,
  theme,
  nativeStatus,
  updates,
  news,
  preferences,
  language,
  about,
  reports,
  files,
  links,
  logging,
  contextMenu,
  windows,
  tray,
})

type Operations = typeof IPC_CHANNELS

type ChannelOf<Kind extends Operation> = {
  [Channel in keyof Operations]: Operations[Channel] extends Kind ? Channel : never
}[keyof Operations]

export type RequestChannel = ChannelOf<RequestOperation>
/** Requests for which a page names the server tab that it shows. */
export type TabRequestChannel = ChannelOf<RequestOperation<z.ZodType, z.ZodType, 'needed' | 'optional'>>
/** Those that never come without one. */
export type ServerRequestChannel = ChannelOf<RequestOperation<z.ZodType, z.ZodType, 'needed'>>
export type EventChannel = ChannelOf<EventOperation>
export type SendChannel = ChannelOf<SendOperation>

/** What a page passes: fields with a default may be absent. */
export type RequestInput<Channel extends RequestChannel> =
  Operations[Channel] extends RequestOperation<infer In> ? z.input<In> : never
/** What the handler receives, checked and with its defaults filled in. */
export type RequestPayload<Channel extends RequestChannel> =
  Operations[Channel] extends RequestOperation<infer In> ? z.output<In> : never
export type RequestReply<Channel extends RequestChannel> =
  Operations[Channel] extends RequestOperation<z.ZodType, infer Out> ? z.output<Out> : never
/** What a session or service sends, before its tab is named. */
export type EventSource<Channel extends EventChannel> =
  Operations[Channel] extends EventOperation<infer Payload, infer _Tag> ? z.output<Payload> : never
/**
 * What the pages hear: events of a server tab carry its `connectionId`. A payload that lists the field
 * itself is also sent for no tab at all, and says whether it may be absent.
 */
export type EventPayload<Channel extends EventChannel> =
  Operations[Channel] extends EventOperation<infer Payload, infer Tag>
    ? Tag extends null
      ? z.output<Payload>
      : Tag extends 'fields'
        ? 'connectionId' extends keyof z.output<Payload>
          ? z.output<Payload>
          : z.output<Payload> & { connectionId: string }
        : { connectionId: string } & { [Name in Tag & string]: z.output<Payload> }
    : never
export type SendPayload<Channel extends SendChannel> =
  Operations[Channel] extends SendOperation<infer Payload> ? z.input<Payload> : never
/** What the main process hears, checked and with its defaults filled in. */
export type HeardPayload<Channel extends SendChannel> =
  Operations[Channel] extends SendOperation<infer Payload> ? z.output<Payload> : never

/** The operation behind a channel text that came from outside, or undefined for an unknown one. */
export function operationOf(channel: string): Operation | undefined {
  return Object.hasOwn(IPC_CHANNELS, channel) ? IPC_CHANNELS[channel as keyof Operations] : undefined
}
