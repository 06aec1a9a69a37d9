import type { IncomingVoiceFrame, OutgoingVoiceFrame } from '@brondal/shared/voice/records.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import { isVoicePlaybackOff } from '@brondal/voice-engine/players/playback-switch.ts'
import type { Hearing } from './hearing.ts'
import { createPageMicrophone } from './page-microphone.ts'

const TOGETHER_MS = 10

/** Voice that a page records and plays, where there is no engine for it. */
export function createPageVoice({
  connection,
  choices,
  service,
}: Pick<Hearing, 'connection' | 'choices' | 'service'>) {
  const microphone = createPageMicrophone(choices)
  connection.onSessionConnected(() => {
    if (!service.usesNativeVoice()) microphone.watch()
  })

  return {
    /** Hands over what is to be heard of all tabs. */
    playInPage(play: (frames: IncomingVoiceFrame[]) => void): void {
      if (isVoicePlaybackOff()) return
      let waiting: IncomingVoiceFrame[] = []
      function playWaiting(): void {
        play(waiting)
        waiting = []
      }
      connection.onIncomingVoice((frame) => {
        const session = connection.trySession(frame.connectionId)
        // Only a copy outlasts the call: a module may use its memory again.
        if (!session || service.isTurnedOff(session, frame.clientId)) return
        // When many talk, a message for each frame would take the page longer than the sound itself.
        if (waiting.length === 0) setTimeout(playWaiting, TOGETHER_MS)
        waiting.push({ ...frame, data: new Uint8Array(frame.data) })
      })
    },

    sendVoiceFrame({ data, codec }: OutgoingVoiceFrame, audience: Audience): void {
      const tabId = connection.getTransmitConnectionId()
      const session = tabId ? connection.trySession(tabId) : null
      const client = session?.model.client
      if (!session || !client || !microphone.isThere(session)) return
      const { ownClientId, ownClientCanTalk, shouldShowTalkingIndicator, markClientTalking } = session.service

      if (audience === 'channel') {
        service.checkRightToTalk(session)
        if (!ownClientCanTalk()) return
        client.sendVoice(data, codec)
      } else {
        const { clientIds, channelIds } = audience
        client.getNativeHandle()?._voice_connection?.set_whisper_list?.(clientIds, channelIds)
        client.sendWhisper(data, codec, clientIds[0] ?? 0, channelIds.map(BigInt))
      }
      if (shouldShowTalkingIndicator(ownClientId())) markClientTalking(ownClientId())
    },
  }
}
