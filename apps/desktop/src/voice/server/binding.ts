import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import type { NativeVoiceController } from '../contract.ts'
import type { Hearing } from './hearing.ts'
import { voiceLamps } from './lamps.ts'

const CHECK_ENGINE_EVERY_MS = 3000
const CHECK_DEVICES_EVERY_MS = 1000

/** Lends the controller to one session at a time: that of the tab which people speak and listen in. */
export function createVoiceBinding({ controller, service }: Hearing) {
  let served: Session | null = null

  function release(): void {
    if (served) served.model.nativeVoice = null
    served = null
  }

  /** Until its connection ends. */
  const lookAfter = keptForConnection((session, signal) => {
    const timers = [
      setInterval(() => {
        // The engine has failed: another one takes its place.
        if (session === served && !service.isServingTab()) void service.syncNativeSend()
      }, CHECK_ENGINE_EVERY_MS).unref(),
      setInterval(() => {
        if (session !== served || !service.isServingTab()) return
        service.checkWhereabouts(session)
        const { isOwnTalking, ownClientCanTalk } = session.service
        const isTalkingHere = isOwnTalking() && !service.isWhispering()
        if (isTalkingHere || ownClientCanTalk()) service.checkRightToTalk(session)
      }, CHECK_DEVICES_EVERY_MS).unref(),
    ]
    signal.addEventListener('abort', () => {
      for (const timer of timers) clearInterval(timer)
      if (session !== served) return
      release()
      controller.detachConnection()
    })
  })

  function serve(session: Session, connection: VoiceConnection): void {
    release()
    served = session
    controller.attachConnection(connection, voiceLamps(session))
    session.model.nativeVoice = controller
    lookAfter(session)
    enterChannel(session)
  }

  function enterChannel(session: Session): void {
    applyChannelEncoderCodec(session)
    service.introduceChannel(session)
  }

  /** Channels for music want another sound than those for talk. */
  function applyChannelEncoderCodec({ model }: Session): void {
    const channel = model.channelMap.get(model.ownChannelId ?? 0n)
    controller.setEncoderCodec(Number(channel?.raw.channel_codec))
  }

  return {
    usesNativeVoice: () => voiceConnectionOf(service.servedSession()) !== null,

    async ensureNativeVoiceController(): Promise<NativeVoiceController | null> {
      if (!voiceConnectionOf(service.servedSession())) return null
      const shared = await service.ensureSharedNativeVoice()
      // People may have gone to another tab meanwhile.
      const session = service.servedSession()
      const connection = voiceConnectionOf(session)
      if (!shared || !session || !connection) return null
      if (!shared.isAttachedTo(connection)) serve(session, connection)
      return shared
    },

    rewarmNativeVoiceClients(): void {
      if (served) enterChannel(served)
    },
    channelChanged(session: Session, channelId: bigint): void {
      if (session === served && channelId === session.model.ownChannelId) applyChannelEncoderCodec(session)
    },
  }
}

/** Null where pages play the voices: on foreign modules, without a sound library, and where people want it so. */
function voiceConnectionOf(session: Session | null): VoiceConnection | null {
  const handle = session?.model.client?.getNativeHandle() as Partial<VoiceConnection> | undefined
  const hasVoice = !!handle?._voice_connection?.connect_audio
  return hasVoice && preferNativeVoice() ? (handle as VoiceConnection) : null
}
