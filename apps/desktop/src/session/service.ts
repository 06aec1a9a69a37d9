import { isClientCommandReady, ownClientId, requireConnectedClient } from './clients/own-client.ts'
import { createTabListeners, type SessionCore } from './core.ts'
import {
  logSystem,
  pushConnectionLog,
  pushEvent,
  pushFailure,
  resolveChannelLogName,
} from './event-log/log.ts'
import { createFollowers, type SessionFollower } from './followers.ts'
import { showableAddress } from './joining/address.ts'
import { connect } from './joining/connect.ts'
import { shouldShowTalkingIndicator } from './lamps/indicator.ts'
import { isOwnTalking } from './lamps/own-talking.ts'
import { applyRemoteTalkingOn, markClientTalking, scheduleTalkingRelease } from './lamps/talking.ts'
import { applyRemoteWhisperingOn, scheduleWhisperingRelease } from './lamps/whispering.ts'
import { disconnect } from './leaving/disconnect.ts'
import { handleSystemResume, untilReconnected } from './leaving/reconnect.ts'
import { joiningOf } from './leaving/running-connect.ts'
import { createSessionModel } from './model/model.ts'
import { captureChannelDescription, captureChannelListEntry } from './news/channels.ts'
import { captureClientProperties } from './news/client-properties.ts'
import {
  applyGroupIconId,
  applyGroupNameMode,
  applyGroupSortId,
  captureGroup,
  forgetGroupsExcept,
} from './news/groups.ts'
import { hasNeededPermission } from './news/own-permissions.ts'
import { applyServerPropertyPatch, getServerInfo } from './news/server-properties.ts'
import type { SessionBroadcast, TabSession } from './session.ts'
import { beginBulkClientMoveSound, scheduleBulkMoveSoundFlush } from './sounds/bulk-move.ts'
import { setSelfChannelSwitchUntil } from './sounds/cues.ts'
import { emitSound } from './sounds/emit.ts'
import { broadcastState } from './state.ts'
import { withSuppressedCommandErrors } from './staying/command-errors.ts'
import {
  clearOwnGetConnectionInfoTimeoutStreak,
  noteControlCommandTimeout,
  noteGetConnectionInfoTimeout,
} from './staying/health-probe.ts'
import { execCommandCollectingNotifies } from './staying/notify-collector.ts'
import { setOwnRecording, setOwnWhispering, updateOwnAudioState } from './staying/own-audio.ts'
import { refreshServerVariables } from './staying/refresh.ts'
import { setSubscribeAllChannels } from './staying/subscriptions.ts'

import { requestTreeRebuild } from './tree/rebuild.ts'
import { ownClientCanTalk } from './tree/talk-right.ts'

type SessionNeeds = {
  connectionId: string
  broadcast: SessionBroadcast
  followers?: readonly SessionFollower[]
}

/** The session of one server tab. */
export function createSession({ connectionId, broadcast, followers = [] }: SessionNeeds): SessionCore {
  const session: SessionCore = {
    connectionId,
    model: createSessionModel(),
    broadcast,
    followers: createFollowers(() => session, followers),
    tab: createTabListeners(),
    service: {} as TabSession['service'],
  }
  session.service = createService(session)
  return session
}

/** What subjects and the tab ask of a session, each with the function that answers it. */
function createService(session: SessionCore): TabSession['service'] {
  const { model, tab } = session
  return {
    connect: (...order) => connect(session, ...order),
    disconnect: (reason) => disconnect(session, reason),
    handleSystemResume: () => handleSystemResume(session),
    wasForumHandshakeRejected: () => joiningOf(session).forumHandshakeRejected,
    getConnectAddress: () =>
      showableAddress(model.lastConnectParams?.request.address ?? '') || model.connectedAddress,
    broadcastState: () => broadcastState(session),
    onConnected: tab.connected.listen,
    onStrayed: tab.strayed.listen,
    onIncomingVoice: tab.incomingVoice.listen,
    onWhisperNoTargets: tab.whisperNoTargets.listen,
    onOwnTalkingChanged: tab.ownTalkingChanged.listen,

    requireConnectedClient: () => requireConnectedClient(model),
    execCommandCollectingNotifies: (...command) => execCommandCollectingNotifies(session, ...command),
    untilReconnected: () => untilReconnected(session),
    isClientCommandReady: (client) => isClientCommandReady(model, client),
    withSuppressedCommandErrors: (action) => withSuppressedCommandErrors(session, action),
    noteControlCommandTimeout: (name) => noteControlCommandTimeout(session, name),
    noteGetConnectionInfoTimeout: (clientId) => noteGetConnectionInfoTimeout(session, clientId),
    clearOwnGetConnectionInfoTimeoutStreak: (clientId) =>
      clearOwnGetConnectionInfoTimeoutStreak(session, clientId),

    ownClientId: () => ownClientId(model),
    hasNeededPermission: (name, required) => hasNeededPermission(model, name, required),
    ownClientCanTalk: () => ownClientCanTalk(model),
    isOwnTalking: () => isOwnTalking(model),
    updateOwnAudioState: (...muted) => updateOwnAudioState(session, ...muted),
    setOwnRecording: (recording) => setOwnRecording(session, recording),
    setOwnWhispering: (whispering) => setOwnWhispering(session, whispering),

    pushEvent: (...line) => pushEvent(session, ...line),
    logSystem: (...line) => logSystem(session, ...line),
    pushConnectionLog: (...line) => pushConnectionLog(session, ...line),
    pushFailure: (...failure) => pushFailure(session, ...failure),
    resolveChannelLogName: (channelId) => resolveChannelLogName(model, channelId),
    emitSound: (...cue) => emitSound(session, ...cue),
    setSelfChannelSwitchUntil: (time) => setSelfChannelSwitchUntil(session, time),
    beginBulkClientMoveSound: () => beginBulkClientMoveSound(session),
    scheduleBulkMoveSoundFlush: () => scheduleBulkMoveSoundFlush(session),

    getServerInfo: () => getServerInfo(session),
    refreshServerInfo: () => refreshServerVariables(session).then(() => getServerInfo(session)),
    selectNode(nodeId) {
      model.selectedNodeId = nodeId
      return nodeId
    },
    setSubscribeAllChannels: (...choice) => setSubscribeAllChannels(session, ...choice),
    captureChannelListEntry: (row) => captureChannelListEntry(session, row),
    captureChannelDescription: (row) => captureChannelDescription(session, row),
    captureClientProperties: (row) => captureClientProperties(session, row),
    applyServerPropertyPatch: (patch) => applyServerPropertyPatch(session, patch),
    captureGroup: (target, row) => captureGroup(target)(session, row),
    forgetGroupsExcept: (...groups) => forgetGroupsExcept(session, ...groups),
    applyGroupNameMode: (...change) => applyGroupNameMode(session, ...change),
    applyGroupSortId: (...change) => applyGroupSortId(session, ...change),
    applyGroupIconId: (...change) => applyGroupIconId(session, ...change),
    requestTreeRebuild: () => requestTreeRebuild(session),

    shouldShowTalkingIndicator: (clientId) => shouldShowTalkingIndicator(model, clientId),
    markClientTalking: (clientId) => markClientTalking(session, clientId),
    applyRemoteTalkingOn: (...talking) => applyRemoteTalkingOn(session, ...talking),
    scheduleTalkingRelease: (...release) => scheduleTalkingRelease(session, ...release),
    applyRemoteWhisperingOn: (clientId) => applyRemoteWhisperingOn(session, clientId),
    scheduleWhisperingRelease: (...release) => scheduleWhisperingRelease(session, ...release),
  }
}
