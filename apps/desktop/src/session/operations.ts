import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { ConnectionState, ConnectRequest, DisconnectNotice } from '@brondal/shared/records/connection.ts'
import type { ForumBadge } from '@brondal/shared/records/forum.ts'
import type { EventKind, EventLogLevel, ServerInfo, TreeNode } from '@brondal/shared/records/tree-info.ts'
import type { StoredIdentity } from '../identity/identity-service.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { ClientEnterInfo } from '../protocol/client-events.ts'
import type { ProtocolLogger } from '../protocol/client-options.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { ForumHandshakeIdentity, LastConnectParams } from './model.ts'

// The public operations of a session, by subject. Each subject's factory lives in the file named above it.

// connect.ts
export type ConnectOptions = {
  serverNickname?: string
  /** Those that others see from the first moment on. */
  forumBadges?: ForumBadge[]
  /** An attempt of the automatic reconnect. Any other connect ends that. */
  reconnecting?: boolean
  renew?: LastConnectParams['renew']
}

export type ConnectOperations = {
  connect(
    request: ConnectRequest,
    identity: StoredIdentity,
    forumIdentity?: ForumHandshakeIdentity,
    options?: ConnectOptions,
  ): Promise<ConnectionState>
  isConnectInFlight(): boolean
  /** Makes a connect that waits for the server fail at once. */
  failConnect(error: Error): void
  /** Makes every connect that still runs give up, without a trace. */
  cancelConnect(): void
  /** The server's first channel list is complete: a connect waits for it. */
  noteChannelListFinished(): void
  /** True when the last connect failed because the server refused the forum identity. */
  wasForumHandshakeRejected(): boolean
  isConnectingWithForum(): boolean
}

// keepalive.ts
export type KeepaliveOperations = {
  startConnectionKeepalive(): void
  stopConnectionKeepalive(): void
  replyConnectionInfoRequest(): Promise<void>
}

// health-probe.ts
export type HealthProbeOperations = {
  noteGetConnectionInfoTimeout(clientId: number): void
  clearOwnGetConnectionInfoTimeoutStreak(clientId: number): void
  noteControlCommandTimeout(commandName: string): void
  clearClientListTimeoutStreak(): void
}

// reconnect.ts
export type ReconnectOperations = {
  /** Goes over to "reconnecting" after a lost connection, to come back into the given channel. */
  beginReconnect(ownChannelId: bigint | null): void
  /** Forgets a planned or running attempt, and how many there were. */
  endReconnectSeries(): void
  /** Ends the automatic reconnect for good: nothing is left to reconnect with. */
  stopAutoReconnect(): void
  isReconnectInProgress(): boolean
  handleSystemResume(): Promise<void>
}

// post-connect.ts
export type PostConnectOperations = {
  finalizeConnectedSession(client: NativeProtocolClient, privilegeKey?: string): Promise<void>
  handleChannelSubscribed(value: unknown): void
  noteClientEnterRow(): void
}

// connection-loss.ts
export type ConnectionLossOperations = {
  disconnect(reason?: string): Promise<ConnectionState>
  shutdown(reason?: string): Promise<void>
  handleProtocolDisconnected(client: NativeProtocolClient, error?: Error): void
}

// own-leave.ts
export type OwnLeaveOperations = {
  handleSelfServerLeave(row: NotifyRow): void
  broadcastDisconnectNotice(
    notice: Pick<DisconnectNotice, 'title' | 'message'> &
      Partial<Pick<DisconnectNotice, 'reasonId' | 'reconnecting'>>,
  ): void
}

// dispatch.ts
export type DispatchOperations = {
  /** What a new protocol client logs to: the server's commands arrive there as well. */
  protocolLogger(client: () => NativeProtocolClient): ProtocolLogger
}

// client-events.ts
export type ClientEventOperations = {
  /** Hears the events of a protocol client, but for the end of its connection. */
  listenTo(client: NativeProtocolClient): void
}

// guards.ts
export type GuardOperations = {
  requireConnectedClient(): NativeProtocolClient
  isClientCommandReady(client: NativeProtocolClient | null | undefined): boolean
  withSuppressedCommandErrors<Result>(action: () => Promise<Result>): Promise<Result>
  areCommandErrorsSuppressed(): boolean
  ownClientCanTalk(): boolean
  /** The own client id on the current server, 0 without one. */
  ownClientId(): number
}

// accessors.ts
export type AccessorOperations = {
  getState(): ConnectionState
  /** Changes the state and tells the pages. */
  setState(state: ConnectionState): void
  /** The tab ends up without a connection, and without the away state that the user chose for it. */
  setFinalState(state: 'disconnected' | 'error'): void
  getConnectAddress(): string
  getTree(): TreeNode[]
  getServerInfo(): ServerInfo | null
  selectNode(nodeId: string): string
  broadcastState(): void
}

// handlers.ts: the one listener that the registry sets for each
export type IncomingVoice = { clientId: number; codec: number; data: Uint8Array }
export type HandlerOperations = {
  onIncomingVoice(handler: (frame: IncomingVoice) => void): void
  onConnected(handler: () => void | Promise<void>): void
  onWhisperNoTargets(handler: () => void): void
  onOwnTalkingChanged(handler: (talking: boolean) => void): void
  emitIncomingVoice(frame: IncomingVoice): void
  emitConnected(): Promise<void>
  emitWhisperNoTargets(): void
  emitOwnTalkingChanged(talking: boolean): void
}

// model/channels.ts
export type ChannelModelOperations = {
  captureChannelListEntry(value: unknown): void
  captureChannelMoved(value: unknown): void
  captureChannelInfoLikeCommand(command: string, value: unknown): void
  removeAnnouncedChannel(row: NotifyRow): void
  markChannelListFinished(): void
}

// model/clients.ts
export type ClientModelOperations = {
  captureClientEntry(row: NotifyRow): void
  /** Takes over what lists and enter events tell; the rest of the entry stays. */
  storeListedClient(info: ClientEnterInfo): void
  removeClientEntry(row: NotifyRow): void
  /** Servers give the id of whoever has left to the next one, who inherits nothing. */
  forgetPredecessor(clientId: number, uid: string | undefined): void
  markClientType(clientId: number, type: number): number
  promoteDuradAroFromDetails(clientId: number, row: NotifyRow): boolean
  syncClientCountryOntoTree(clientId: number, rawCountry: string | undefined): void
  resolveMissingClientChannels(): Promise<void>
}

// model/refresh.ts
export type RefreshOperations = {
  startTreeRefresh(): void
  refreshTree(): Promise<void>
  refreshServerVariables(): Promise<void>
}

// model/subscriptions.ts
export type SubscriptionOperations = {
  setSubscribeAllChannels(subscribe: boolean, client?: NativeProtocolClient): Promise<void>
  subscribeAllChannels(client: NativeProtocolClient): Promise<void>
  noteSubscription(row: NotifyRow, isSubscribed: boolean): void
  isSubscribedTo(channelId: bigint): boolean
}

// model/reset.ts
export type ResetOperations = { clearRemoteState(): void }

// model/server-properties.ts
export type ServerPropertyOperations = {
  applyServerPropertyPatch(patch: NotifyRow, notifyUi: boolean): void
  noteServerUptime(raw: string | undefined): void
  currentServerUptimeSeconds(): number
  /** The server's uptime as people read it. */
  serverOnlineSince(): string
}

// tree/rebuild.ts
export type TreeRebuildOperations = {
  rebuildTree(): void
  /** Gathers what changes within a moment. */
  requestTreeRebuild(): void
  /** The same for lamps, which change more often and may wait longer. */
  scheduleTalkingTreeRebuild(clientId: number): void
  /** Drops what was asked for and has not been drawn. */
  clearChannelTreeBatch(): void
}

// clients/properties.ts, clients/types.ts, clients/groups.ts
export type ClientPropertyOperations = { captureClientProperties(row: NotifyRow): void }
export type ClientTypeOperations = {
  /** Whether the tree and the log show the client: query clients stay hidden. */
  shouldShowClient(clientId: number, type: number): boolean
  /** Whether a row is about another client whom the tree and the log show. */
  isSomebodyElse(row: NotifyRow): boolean
}
export type GroupOperations = {
  captureGroupName(command: string, row: NotifyRow): void
  applyGroupNameMode(target: 'server' | 'channel', groupId: number, nameMode: number): void
  applyGroupSortId(target: 'server' | 'channel', groupId: number, sortId: number): void
  applyGroupIconId(target: 'server' | 'channel', groupId: number, iconId: number): void
}

// own-permissions.ts
export type OwnPermissionOperations = {
  capturePermissionCatalogRow(row: NotifyRow): void
  captureNeededPermissions(row: NotifyRow): void
  /** Adds to a refusal what its server has only told by a number. */
  nameMissingPermission(row: NotifyRow): void
  /** Whether the own client has the permission, or as much of a power as is required. */
  hasNeededPermission(name: string, required?: number): boolean
}

// lamps/talking.ts, lamps/whispering.ts, lamps/receive-stall.ts
export type TalkingLampOperations = {
  isOwnTalking(): boolean
  shouldShowTalkingIndicator(clientId: number): boolean
  captureClientVisualState(command: string, row: NotifyRow): void
  applyRemoteTalkingOn(clientId: number, options?: { refreshActivityClock?: boolean }): void
  noteRemoteVoiceActivity(clientId: number): void
  scheduleTalkingRelease(clientId: number, stillActive?: () => boolean, delayMs?: number): void
  clearRemoteTalkingVisual(clientId: number): void
  clearRemoteTalkingOutsideOwnChannel(): void
  clearAllRemoteTalkingVisuals(): void
  hasRecentVoiceTalkingActivity(clientId: number): boolean
  markClientTalking(clientId: number): void
  emitOwnTalkingIfChanged(): void
  /** Drops the lamps, holds and timers of a client that left. */
  forgetClientLamps(clientId: number): void
}
export type WhisperingLampOperations = {
  scheduleWhisperingRelease(clientId: number, delayMs?: number): void
  clearRemoteWhisperingVisual(clientId: number): void
  applyRemoteWhisperingOn(clientId: number): void
  /** A packet of somebody came: it may belong to a whisper. */
  noteRemoteWhisperActivity(clientId: number): void
}
export type ReceiveStallOperations = {
  armRxStallCheck(clientId: number): void
  clearRxStallCheck(clientId: number): void
}

// own-audio.ts
export type OwnAudioOperations = {
  updateOwnAudioState(inputMuted: boolean, outputMuted: boolean): void
  setOwnRecording(recording: boolean): void
  handleClientRecordingFlag(clientId: number, row: NotifyRow): void
  setOwnWhispering(whispering: boolean): void
}

// notify-collector.ts
export type NotifyCollectorOperations = {
  execCommandCollectingNotifies(
    command: string,
    notifyAliases?: string[],
    timeoutMs?: number,
    options?: { swallowEmpty?: boolean },
  ): Promise<NotifyRow[]>
  pushNotifyCollectorRow(command: string, value: unknown): void
}

// sounds/cues.ts, sounds/bulk-move.ts
export type SoundCueOperations = {
  emitSound(key: string, options?: { force?: boolean }): void
  emitDisconnectSound(key: string): void
  emitGenericDisconnectSoundIfNeeded(): void
  allowProtocolSounds(allowed: boolean): void
  /** Other people's enter and leave cues stay silent until this time after an own channel switch. */
  setSelfChannelSwitchUntil(time: number): void
  playClientEnterSounds(row: NotifyRow, skipEnterSound: boolean): void
  playClientLeaveSounds(row: NotifyRow): void
  playClientMovedSounds(move: {
    clientId: number
    channelFrom: bigint | null
    channelTo: bigint
    reasonId: number
    isSelf: boolean
    invokerName: string
  }): void
  playChannelEditedSound(row: NotifyRow): void
  playServerGroupSound(row: NotifyRow, kind: 'assigned' | 'revoked'): void
  playChannelGroupChangedSound(row: NotifyRow): void
  playChannelCreatedSound(row: NotifyRow): void
  playChannelDeletedSound(row: NotifyRow): void
  playChannelMovedSound(row: NotifyRow): void
  playServerEditedSound(row: NotifyRow): void
}
/** What a move is for the own client, which decides its cue. */
export type SoundedMove = { reasonId: number; selfMoved: boolean; toOwn: boolean; fromOwn: boolean }
export type BulkMoveSoundOperations = {
  beginBulkClientMoveSound(): void
  scheduleBulkMoveSoundFlush(): void
  isBulkMoveSoundSuppressed(): boolean
  noteBulkMove(move: SoundedMove): void
}

// event-log/log.ts
export type EventLogOperations = {
  /** `kind` is what the line is about, where people can choose to be told of that. */
  pushEvent(text: string, level: EventLogLevel, kind?: EventKind): void
  /** A line that may name clients by their links. What others wrote goes into it as `asPartOfLine`. */
  pushConnectionLog(text: string, kind?: EventKind): void
  /** The text finds the error's message as `reason`. */
  pushFailure(text: TextKey, error: unknown, level?: EventLogLevel): void
  logSystem(text: string, kind?: EventKind): void
  pushConnectServerMessages(serverProperties: NotifyRow, serverName: string): void
  resolveChannelLogName(channelId: bigint): string
  isSelfInvoker(row: NotifyRow): boolean
}

// event-log/movements.ts
export type MovementLogOperations = {
  handleClientEnterView(row: NotifyRow, skipEnterSound: boolean): void
  handleClientLeaveView(rows: NotifyRow[]): void
  handleClientMovedNotify(row: NotifyRow): void
  handleChannelUnsubscribed(rows: NotifyRow[]): void
  resolveClientLogName(clientId: number, row?: NotifyRow): string
}

// event-log/command-errors.ts, event-log/permission-notice.ts
export type CommandErrorOperations = { handleCommandError(raw: unknown): void }
export type PermissionNoticeOperations = { logInsufficientPermission(row: NotifyRow): void }

/** Everything that a session's own subjects can do. */
export type TeamSpeakConnectionService = ConnectOperations &
  KeepaliveOperations &
  HealthProbeOperations &
  ReconnectOperations &
  PostConnectOperations &
  ConnectionLossOperations &
  OwnLeaveOperations &
  DispatchOperations &
  ClientEventOperations &
  GuardOperations &
  AccessorOperations &
  HandlerOperations &
  ChannelModelOperations &
  ClientModelOperations &
  RefreshOperations &
  SubscriptionOperations &
  ResetOperations &
  ServerPropertyOperations &
  TreeRebuildOperations &
  ClientPropertyOperations &
  ClientTypeOperations &
  GroupOperations &
  OwnPermissionOperations &
  TalkingLampOperations &
  WhisperingLampOperations &
  ReceiveStallOperations &
  OwnAudioOperations &
  NotifyCollectorOperations &
  SoundCueOperations &
  BulkMoveSoundOperations &
  EventLogOperations &
  MovementLogOperations &
  CommandErrorOperations &
  PermissionNoticeOperations
