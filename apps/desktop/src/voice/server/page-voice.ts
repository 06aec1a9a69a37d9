import type { IncomingVoiceFrame, OutgoingVoiceFrame } from '@brondal/shared/voice/records.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import { isVoicePlaybackOff } from '@brondal/voice-engine/players/playback-switch.ts'
import { isTurnedOff } from '../client-audio.ts'
import type { Voice } from '../voice.ts'
import { checkRightToTalk } from '../warnings.ts'
import { isPageMicrophoneThere } from './page-microphone.ts'

// Voice that a page records and plays, where there is no engine for it.

const TOGETHER_MS = 10

/** Hands over what is to be heard of all tabs. */
export function playInPage(voice: Voice, play: (frames: IncomingVoiceFrame[]) => void): void {
  if (isVoicePlaybackOff()) return
  const { connection } = voice
  let waiting: IncomingVoiceFrame[] = []
  function playWaiting(): void {
    play(waiting)
    waiting = []
  }
  connection.onIncomingVoice((frame) => {
    const session = connection.trySession(frame.connectionId)
    // Only a copy outlasts the call: a module may use its memory again.
    if (!session || isTurnedOff(voice, session, frame.clientId)) return
    // When many talk, a message for each frame would take the page longer than the sound itself.
    if (waiting.length === 0) setTimeout(playWaiting, TOGETHER_MS)
    waiting.push({ ...frame, data: new Uint8Array(frame.data) })
  })
}

/** A frame that a page has encoded, on its way to the tab that people speak in. */
export function sendVoiceFrame(voice: Voice, { data, codec }: OutgoingVoiceFrame, audience: Audience): void {
  const { connection } = voice
  const tabId = connection.getTransmitConnectionId()
  const session = tabId ? connection.trySession(tabId) : null
  const client = session?.model.client
  if (!session || !client || !isPageMicrophoneThere(voice, session)) return
  const { ownClientId, ownClientCanTalk, shouldShowTalkingIndicator, markClientTalking } = session.service

  if (audience === 'channel') {
    checkRightToTalk(voice, session)
    if (!ownClientCanTalk()) return
    client.sendVoice(data, codec)
  } else {
    const { clientIds, channelIds } = audience
    client.getNativeHandle()?._voice_connection?.set_whisper_list?.(clientIds, channelIds)
    client.sendWhisper(data, codec, clientIds[0] ?? 0, channelIds.map(BigInt))
  }
  if (shouldShowTalkingIndicator(ownClientId())) markClientTalking(ownClientId())
}
