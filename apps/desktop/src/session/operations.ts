import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionState, DisconnectNotice } from '@brondal/shared/connect/records.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { ClientEnterInfo } from '../protocol/client-events.ts'
import type { ProtocolLogger } from '../protocol/client-options.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { IncomingVoice, TabSession } from './session.ts'

/** All that a session can do: what others ask of it, and what its own parts ask of each other, by their files. */
export type TeamSpeakConnectionService = TabSession['service'] & {
  // connect.ts
  isConnectInFlight(): boolean
  /** Makes a connect that waits for the server fail at once. */
  failConnect(error: Error): void
  /** Makes every connect that still runs give up, without a trace. */
  cancelConnect(): void
  /** The server's first channel list is complete: a connect waits for it. */
  noteChannelListFinished(): void
  isConnectingWithForum(): boolean

  // keepalive.ts
  startConnectionKeepalive(): void
  stopConnectionKeepalive(): void
  replyConnectionInfoRequest(): Promise<void>

  // health-probe.ts
  clearClientListTimeoutStreak(): void

  // reconnect.ts
  /** Goes over to "reconnecting" after a lost connection, to come back into the given channel. */
  beginReconnect(ownChannelId: bigint | null, options?: { atOnce?: boolean }): void
  /** Forgets a planned or running attempt, and how many there were. */
  endReconnectSeries(): void
  /** Ends the automatic reconnect for good: nothing is left to reconnect with. */
  stopAutoReconnect(): void
  isReconnectInProgress(): boolean

  // post-connect.ts
  finalizeConnectedSession(client: NativeProtocolClient, privilegeKey?: string): Promise<void>
  handleChannelSubscribed(value: unknown): void
  noteClientEnterRow(): void

  // connection-loss.ts
  handleProtocolDisconnected(client: NativeProtocolClient, error?: Error): void

  // own-leave.ts
  handleSelfServerLeave(row: NotifyRow): void
  broadcastDisconnectNotice(
    notice: Pick<DisconnectNotice, 'title' | 'message'> &
      Partial<Pick<DisconnectNotice, 'reasonId' | 'reconnecting'>>,
  ): void

  // dispatch.ts
  /** What a new protocol client logs to: the server's commands arrive there as well. */
  protocolLogger(client: () => NativeProtocolClient): ProtocolLogger

  // client-events.ts
  /** Hears the events of a protocol client, but for the end of its connection. */
  listenTo(client: NativeProtocolClient): void

  // guards.ts
  areCommandErrorsSuppressed(): boolean

  // accessors.ts
  getState(): ConnectionState
  /** Changes the state and tells the pages. */
  setState(state: ConnectionState): void
  /** The tab ends up without a connection, and without the away state that the user chose for it. */
  setFinalState(state: 'disconnected' | 'error'): void
  getTree(): TreeNode[]

  // handlers.ts
  emitIncomingVoice(frame: IncomingVoice): void
  emitConnected(): Promise<void>
  emitWhisperNoTargets(): void
  emitOwnTalkingChanged(talking: boolean): void

  // model/channels.ts
  captureChannelMoved(value: unknown): void
  captureChannelInfoLikeCommand(command: string, value: unknown): void
  removeAnnouncedChannel(row: NotifyRow): void
  markChannelListFinished(): void

  // model/clients.ts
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

  // model/refresh.ts
  startTreeRefresh(): void
  refreshTree(): Promise<void>
  refreshServerVariables(): Promise<void>

  // model/subscriptions.ts
  subscribeAllChannels(client: NativeProtocolClient): Promise<void>
  noteSubscription(row: NotifyRow, isSubscribed: boolean): void
  isSubscribedTo(channelId: bigint): boolean

  // model/reset.ts
  clearRemoteState(): void

  // model/server-properties.ts
  noteServerUptime(raw: string | undefined): void
  currentServerUptimeSeconds(): number
  /** The server's uptime as people read it. */
  serverOnlineSince(): string

  // tree/rebuild.ts
  rebuildTree(): void
  /** The same for lamps, which change more often and may wait longer. */
  scheduleTalkingTreeRebuild(clientId: number): void
  /** Drops what was asked for and has not been drawn. */
  clearChannelTreeBatch(): void

  // clients/properties.ts, clients/types.ts, clients/groups.ts
  /** Whether the tree and the log show the client: query clients stay hidden. */
  shouldShowClient(clientId: number, type: number): boolean
  /** Whether a row is about another client whom the tree and the log show. */
  isSomebodyElse(row: NotifyRow): boolean

  // own-permissions.ts
  capturePermissionCatalogRow(row: NotifyRow): void
  captureNeededPermissions(row: NotifyRow): void
  /** Adds to a refusal what its server has only told by a number. */
  nameMissingPermission(row: NotifyRow): void

  // lamps/talking.ts, lamps/whispering.ts, lamps/receive-stall.ts
  captureClientVisualState(command: string, row: NotifyRow): void
  noteRemoteVoiceActivity(clientId: number): void
  clearRemoteTalkingVisual(clientId: number): void
  clearRemoteTalkingOutsideOwnChannel(): void
  clearAllRemoteTalkingVisuals(): void
  hasRecentVoiceTalkingActivity(clientId: number): boolean
  emitOwnTalkingIfChanged(): void
  /** Drops the lamps, holds and timers of a client that left. */
  forgetClientLamps(clientId: number): void
  clearRemoteWhisperingVisual(clientId: number): void
  /** A packet of somebody came: it may belong to a whisper. */
  noteRemoteWhisperActivity(clientId: number): void
  armRxStallCheck(clientId: number): void
  clearRxStallCheck(clientId: number): void

  // own-audio.ts
  handleClientRecordingFlag(clientId: number, row: NotifyRow): void

  // notify-collector.ts
  pushNotifyCollectorRow(command: string, value: unknown): void

  // sounds/cues.ts, sounds/bulk-move.ts
  emitDisconnectSound(key: SoundEventKey): void
  emitGenericDisconnectSoundIfNeeded(): void
  allowProtocolSounds(allowed: boolean): void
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
  isBulkMoveSoundSuppressed(): boolean
  noteBulkMove(move: SoundedMove): void

  // event-log/log.ts
  pushConnectServerMessages(serverProperties: NotifyRow, serverName: string): void
  isSelfInvoker(row: NotifyRow): boolean

  // event-log/movements.ts
  handleClientEnterView(row: NotifyRow, skipEnterSound: boolean): void
  handleClientLeaveView(rows: NotifyRow[]): void
  handleClientMovedNotify(row: NotifyRow): void
  handleChannelUnsubscribed(rows: NotifyRow[]): void

  // event-log/command-errors.ts, event-log/permission-notice.ts
  handleCommandError(raw: unknown): void
  logInsufficientPermission(row: NotifyRow): void
}

/** What a move is for the own client, which decides its cue. */
export type SoundedMove = { reasonId: number; selfMoved: boolean; toOwn: boolean; fromOwn: boolean }
