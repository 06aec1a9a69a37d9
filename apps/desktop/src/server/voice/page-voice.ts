import type { OutgoingVoiceFrame } from '@brondal/shared/records/voice.ts'
import type { Audience } from '@brondal/voice-engine/messages.ts'
import type { Hearing } from './hearing.ts'

/** Voice that a page has recorded and encoded, where there is no engine for it. */
export function createPageVoice({ connection }: Pick<Hearing, 'connection'>) {
  return {
    sendVoiceFrame({ data, codec }: OutgoingVoiceFrame, audience: Audience): void {
      const tabId = connection.getTransmitConnectionId()
      const session = tabId ? connection.trySession(tabId) : null
      const client = session?.model.client
      if (!session || !client) return
      const { service } = session
      const ownClientId = service.ownClientId()

      if (audience === 'channel') {
        if (!service.ownClientCanTalk()) return
        client.sendVoice(data, codec)
      } else {
        const { clientIds, channelIds } = audience
        client.getNativeHandle()?._voice_connection?.set_whisper_list?.(clientIds, channelIds)
        client.sendWhisper(data, codec, clientIds[0] ?? 0, channelIds.map(BigInt))
      }
      if (service.shouldShowTalkingIndicator(ownClientId)) service.markClientTalking(ownClientId)
    },
  }
}
