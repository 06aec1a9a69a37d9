import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import type { EventKind, EventLogLevel } from '@brondal/shared/event-log/records.ts'
import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { CommandOptions, CommandValues } from '../protocol/command.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { ForumHandshakeIdentity, LastConnectParams, SessionModel } from './model/model.ts'

/** Sends one event of the session to the pages; the registry adds the id of its tab. */
export type SessionBroadcast = <Channel extends EventChannel>(
  event: Channel,
  payload: EventSource<Channel>,
) => void

/**
 * One server tab's session, as whoever does something on the server sees it. It outlives many connections. What keeps
 * it running is its own affair (`core.ts`).
 */
export type Session = {
  /** The id of its tab. */
  connectionId: string
  /** What it knows. */
  model: SessionModel
  broadcast: SessionBroadcast
  /** All that subjects ask of it; `service.ts` names the function behind each. Most need only the first four. */
  service: {
    /** Throws without a connection. */
    requireConnectedClient(): NativeProtocolClient
    /** For commands that list: answers the rows, however the server sends them. */
    execCommandCollectingNotifies(
      name: string,
      values?: CommandValues | CommandValues[],
      options?: CollectOptions,
    ): Promise<NotifyRow[]>
    /** A line in the log. `kind` is what the line is about, where people can choose to be told of that. */
    pushEvent(text: string, level: EventLogLevel, kind?: EventKind): void
    /** The own client id on the current server, 0 without one. */
    ownClientId(): number

    // For commands that need some care.
    /** Waits while a lost connection may still come back by itself. */
    untilReconnected(): Promise<void>
    /** Whether the own client has the permission, or as much of a power as is required. */
    hasNeededPermission(name: string, required?: number): boolean
    isClientCommandReady(client: NativeProtocolClient | null | undefined): boolean
    withSuppressedCommandErrors<Result>(action: () => Promise<Result>): Promise<Result>
    noteControlCommandTimeout(commandName: string): void
    noteGetConnectionInfoTimeout(clientId: number): void
    clearOwnGetConnectionInfoTimeoutStreak(clientId: number): void

    // What people read and hear.
    /** A line that may name clients by their links. What others wrote goes into it as `asPartOfLine`. */
    pushConnectionLog(text: string, kind?: EventKind): void
    /** The text finds the error's message as `reason`. */
    pushFailure(text: TextKey, error: unknown, level?: EventLogLevel): void
    resolveChannelLogName(channelId: bigint): string
    emitSound(key: SoundEventKey, options?: { force?: boolean }): void
    /** Other people's enter and leave cues stay silent until this time after an own channel switch. */
    setSelfChannelSwitchUntil(time: number): void
    beginBulkClientMoveSound(): void
    scheduleBulkMoveSoundFlush(): void

    // The model takes over what a subject has changed or asked for, as if the server had told it by itself.
    getServerInfo(): ServerInfo | null
    /** Asks the server first. */
    refreshServerInfo(): Promise<ServerInfo | null>
    selectNode(nodeId: string): string
    setSubscribeAllChannels(subscribe: boolean, client?: NativeProtocolClient): Promise<void>
    captureChannelListEntry(row: NotifyRow): void
    /** The same for details, which may come with an outdated place: they never move a channel. */
    captureChannelDescription(row: NotifyRow): void
    captureClientProperties(row: NotifyRow): void
    applyServerPropertyPatch(patch: NotifyRow): void
    captureGroup(target: 'server' | 'channel', row: NotifyRow): void
    /** The server has no others of this kind. */
    forgetGroupsExcept(target: 'server' | 'channel', groupIds: ReadonlySet<number>): void
    applyGroupNameMode(target: 'server' | 'channel', groupId: number, nameMode: number): void
    applyGroupSortId(target: 'server' | 'channel', groupId: number, sortId: number): void
    applyGroupIconId(target: 'server' | 'channel', groupId: number, iconId: number): void
    /** Gathers what changes within a moment. */
    requestTreeRebuild(): void

    // Who talks, whispers and records.
    ownClientCanTalk(): boolean
    isOwnTalking(): boolean
    setOwnRecording(recording: boolean): void
    setOwnWhispering(whispering: boolean): void
    shouldShowTalkingIndicator(clientId: number): boolean
    markClientTalking(clientId: number): void
    applyRemoteTalkingOn(clientId: number, options?: { refreshActivityClock?: boolean }): void
    scheduleTalkingRelease(clientId: number, stillActive?: () => boolean, delayMs?: number): void
    applyRemoteWhisperingOn(clientId: number): void
    scheduleWhisperingRelease(clientId: number, delayMs?: number): void
  }
}

/** The same session for the tab that it belongs to, which begins and ends its connections. */
export type TabSession = Session & {
  service: {
    connect(
      request: ConnectRequest,
      identity: StoredIdentity,
      forumIdentity?: ForumHandshakeIdentity,
      options?: ConnectOptions,
    ): Promise<ConnectionState>
    disconnect(reason?: string): Promise<ConnectionState>
    handleSystemResume(): Promise<void>
    /** True when the last connect failed because the server refused the forum identity. */
    wasForumHandshakeRejected(): boolean
    getConnectAddress(): string
    broadcastState(): void
    logSystem(text: string, kind?: EventKind): void
    updateOwnAudioState(inputMuted: boolean, outputMuted: boolean): void
    onConnected(handler: () => void | Promise<void>): void
    /** People are elsewhere than they believe. */
    onStrayed(handler: () => void): void
    onIncomingVoice(handler: (frame: IncomingVoice) => void): void
    onWhisperNoTargets(handler: () => void): void
    onOwnTalkingChanged(handler: (talking: boolean) => void): void
  }
}

export type CollectOptions = CommandOptions & {
  /** What brings the rows, if not a notification of the command's own name: '=' and a field stand for one without a name. */
  notifications?: string[]
  /** False for a command that fails where there is nothing. */
  swallowEmpty?: boolean
}

export type ConnectOptions = {
  serverNickname?: string
  /** Those that others see from the first moment on. */
  forumBadges?: ForumBadge[]
  /** An attempt of the automatic reconnect. Any other connect ends that. */
  reconnecting?: boolean
  channelName?: LastConnectParams['channelName']
  channelPasswords?: LastConnectParams['channelPasswords']
  renew?: LastConnectParams['renew']
}

export type IncomingVoice = { clientId: number; codec: number; data: Uint8Array }
