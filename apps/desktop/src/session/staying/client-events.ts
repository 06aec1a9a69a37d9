import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { ClientEvents, VoiceFrame } from '../../protocol/client-events.ts'
import { isDuradAroClient } from '../clients/types.ts'
import type { SessionCore } from '../core.ts'
import { shouldShowTalkingIndicator } from '../lamps/indicator.ts'
import { markClientTalking, noteRemoteVoiceActivity } from '../lamps/talking.ts'
import { applyRemoteWhisperingOn } from '../lamps/whispering.ts'
import { broadcastState } from '../state.ts'
import { hearNews } from './hear-news.ts'

/** Hears all that a protocol client tells, but for the end of its connection. */
export function listenTo(session: SessionCore, client: NativeProtocolClient): void {
  const { model, followers } = session
  function on<Event extends keyof ClientEvents>(
    event: Event,
    handle: (...payload: ClientEvents[Event]) => void,
  ) {
    client.on(event, (...payload) => {
      // A connection that was replaced may still have something to say.
      if (model.client === client) handle(...payload)
    })
  }
  on('commandReceived', (command, row) => hearNews(session, command, row))
  on('silenceChanged', (isSilent, isBehind) => {
    Object.assign(model, { isServerSilent: isSilent, isBehind })
    broadcastState(session)
  })
  on('voiceData', (frame) => hearFrame(session, frame))
  on('voiceHeard', ({ clientId }) => {
    showVoice(session, clientId)
    followers.tell('voiceHeard', clientId)
  })
}

function hearFrame(session: SessionCore, { isWhisper, ...frame }: VoiceFrame): void {
  showVoice(session, frame.clientId)
  if (isWhisper) applyRemoteWhisperingOn(session, frame.clientId)
  if (!session.model.nativeVoice) session.tab.incomingVoice.tell(frame)
}

function showVoice(session: SessionCore, clientId: number): void {
  const { model } = session
  // An engine that plays people also knows when they are heard. Music bots need no such care.
  if (model.nativeVoice && !isDuradAroClient(model, clientId)) noteRemoteVoiceActivity(session, clientId)
  else if (shouldShowTalkingIndicator(model, clientId)) markClientTalking(session, clientId)
}
