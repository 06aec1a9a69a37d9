import { formatClientChatTag } from '@brondal/shared/chat/client-link.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type {
  ClientEnterInfo,
  ClientEvents,
  ClientLeaveInfo,
  ClientMovedInfo,
  PokeInfo,
  VoiceFrame,
} from '../protocol/client-events.ts'
import { ViewReasonId } from '../protocol/values.ts'
import { isDuradAroClient, isVisibleVoiceClient } from './clients/types.ts'
import type { SessionCore } from './core.ts'
import type { ClientEventOperations } from './operations.ts'

const POKE_REPEAT_MS = 2_000

/** What the session does when its protocol client reports people and voices. The full rows were there before. */
export function createClientEventHandlers({ model, broadcast, service }: SessionCore): ClientEventOperations {
  let lastPoke = { key: '', at: 0 }

  function handleOwnLeave({ id, reasonID, reasonMsg }: ClientLeaveInfo): void {
    if (id !== service.ownClientId() || reasonID === ViewReasonId.ChannelKick) return
    service.handleSelfServerLeave({ clid: String(id), reasonid: String(reasonID), reasonmsg: reasonMsg })
  }

  function handlePoke(poke: PokeInfo): void {
    const { invokerID, invokerUID } = poke
    const invokerName = poke.invokerName.trim() || 'Unbekannt'
    const message = poke.message.trim()
    const key = `${invokerID}|${invokerName}|${message}`
    const now = Date.now()
    if (key === lastPoke.key && now - lastPoke.at < POKE_REPEAT_MS) return
    lastPoke = { key, at: now }
    const invoker = formatClientChatTag(invokerID, invokerName, invokerUID)
    service.pushConnectionLog(`${invoker} stupst Sie an${message && `: ${message}`}`)
    broadcast('connection.pokeReceived', {
      invokerId: invokerID,
      invokerName,
      invokerUid: invokerUID || undefined,
      message,
      serverName: model.serverInfo?.name || model.connectedAddress || 'Server',
      timestamp: now,
    })
  }

  function handleVoiceFrame(frame: VoiceFrame): void {
    const { clientId } = frame
    // An engine that plays people also knows when they are heard. Music bots need no such care.
    if (model.nativeVoice && !isDuradAroClient(model, clientId)) service.noteRemoteVoiceActivity(clientId)
    else if (service.shouldShowTalkingIndicator(clientId)) service.markClientTalking(clientId)
    if (!model.nativeVoice) service.emitIncomingVoice(frame)
  }

  function handleClientEnter(info: ClientEnterInfo): void {
    if (!isVisibleVoiceClient(info.type)) return
    service.storeListedClient(info)
    service.broadcastSideInfoAfterChannelChange(info.channelID)
    service.requestTreeRebuild()
  }

  function handleClientMoved(move: ClientMovedInfo): void {
    const { id: clientId, targetChannelID: channelTo, reasonID, invokerName } = move
    const isSelf = clientId === service.ownClientId()
    const previous = model.clientMap.get(clientId)
    const channelFrom = previous?.channelID ?? null
    model.unresolvedClientChannels.delete(clientId)
    service.playClientMovedSounds({
      clientId,
      channelFrom,
      channelTo,
      reasonId: reasonID,
      isSelf,
      invokerName,
    })
    if (isSelf) {
      model.ownChannelId = channelTo
      service.clearRemoteTalkingOutsideOwnChannel()
    } else if (
      model.ownChannelId !== null &&
      channelFrom === model.ownChannelId &&
      channelTo !== channelFrom
    ) {
      service.clearRemoteTalkingVisual(clientId)
      service.clearRemoteWhisperingVisual(clientId)
    }
    if (!previous) return
    model.clientMap.set(clientId, { ...previous, channelID: channelTo })
    service.requestTreeRebuild()
    service.broadcastSideInfoAfterChannelChange(previous.channelID)
    service.broadcastSideInfoAfterChannelChange(channelTo)
    service.broadcastUserInfoIfSelected(clientId)
  }

  return {
    listenTo(client: NativeProtocolClient) {
      function on<Event extends keyof ClientEvents>(
        event: Event,
        handle: (...payload: ClientEvents[Event]) => void,
      ) {
        client.on(event, (...payload) => {
          // A connection that was replaced may still have something to say.
          if (model.client === client) handle(...payload)
        })
      }
      on('clientLeave', handleOwnLeave)
      on('poked', handlePoke)
      on('voiceData', handleVoiceFrame)
      on('clientEnter', handleClientEnter)
      on('clientLeave', ({ id }) => service.forgetClientLamps(id))
      on('clientMoved', handleClientMoved)
    },
  }
}
