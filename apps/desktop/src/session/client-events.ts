/*
 * Turns what one protocol client reports into changes of the session model, calls to the session's
 * service and messages for followers. listenTo ties the handlers to a client, and an event gets
 * through only while the model still holds that same client. Voices arrive either as frames or as
 * a bare client id, and both ways meet in showVoice. A move touches the most state: sounds first,
 * then the talking marks, then the entry in clientMap, and last the followers, who hear of both
 * channels.
 */
import type { NativeProtocolClient } from '../protocol/client.ts'
import type {
  ClientEnterInfo,
  ClientEvents,
  ClientLeaveInfo,
  ClientMovedInfo,
  VoiceFrame,
} from '../protocol/client-events.ts'
import { ViewReasonId } from '../protocol/values.ts'
import { isDuradAroClient, isVisibleVoiceClient } from './clients/types.ts'
import type { SessionCore, SessionPart } from './core.ts'

/** What the session does when its protocol client reports people and voices. The full rows were there before. */
export function createClientEventHandlers({ model, service, followers }: SessionCore) {
  // Other people's departures stop at the first check. A kick from a channel is not passed on
  // either, because it does not end the stay on the server.
  function handleOwnLeave({ id, reasonID, reasonMsg }: ClientLeaveInfo): void {
    if (id !== service.ownClientId() || reasonID === ViewReasonId.ChannelKick) return
    service.handleSelfServerLeave({ clid: String(id), reasonid: String(reasonID), reasonmsg: reasonMsg })
  }

  function showVoice(clientId: number): void {
    // An engine that plays people also knows when they are heard. Music bots need no such care.
    if (model.nativeVoice && !isDuradAroClient(model, clientId)) service.noteRemoteVoiceActivity(clientId)
    else if (service.shouldShowTalkingIndicator(clientId)) service.markClientTalking(clientId)
  }

  // The whisper mark is split off here, so the frame that is emitted does not carry it. With
  // native voice the frame only moves the lamps and is not handed on.
  function handleVoiceFrame({ isWhisper, ...frame }: VoiceFrame): void {
    showVoice(frame.clientId)
    if (isWhisper) service.applyRemoteWhisperingOn(frame.clientId)
    if (!model.nativeVoice) service.emitIncomingVoice(frame)
  }

  function handleVoiceHeard({ clientId }: { clientId: number }): void {
    showVoice(clientId)
    followers.tell('voiceHeard', clientId)
  }

  function handleClientEnter(info: ClientEnterInfo): void {
    if (!isVisibleVoiceClient(info.type)) return
    service.storeListedClient(info)
    followers.tell('channelChanged', info.channelID)
    service.requestTreeRebuild()
  }

  function handleClientMoved(move: ClientMovedInfo): void {
    const { id: clientId, targetChannelID: channelTo, reasonID, invokerName } = move
    const isSelf = clientId === service.ownClientId()
    const previous = model.clientMap.get(clientId)
    // Read before the entry is replaced below: the sounds, the lamps and the followers all need
    // the channel that the client comes from. It is null for a client without an entry.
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
      // Stored before the next call, which clears the marks of everybody outside the own channel.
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
    // Without an entry there is no row to move. Sounds and the own channel are dealt with by now,
    // so the own move counts even then.
    if (!previous) return
    // A new object takes the place of the entry, so previous still names the old channel when the
    // followers are told.
    model.clientMap.set(clientId, { ...previous, channelID: channelTo })
    service.requestTreeRebuild()
    followers.tell('channelChanged', previous.channelID)
    followers.tell('channelChanged', channelTo)
    followers.tell('clientChanged', clientId)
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
      on('silenceChanged', (isSilent) => {
        model.isServerSilent = isSilent
        service.broadcastState()
      })
      on('clientLeave', handleOwnLeave)
      on('voiceData', handleVoiceFrame)
      on('voiceHeard', handleVoiceHeard)
      on('clientEnter', handleClientEnter)
      on('clientLeave', ({ id }) => service.forgetClientLamps(id))
      on('clientMoved', handleClientMoved)
      on('commandHandled', followers.tellOfCommand)
    },
  } satisfies SessionPart
}
