import { CODEC_OPUS_MUSIC, CODEC_OPUS_VOICE, voiceKibibytes } from '@brondal/shared/audio/voice-size.ts'
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { keptBeside } from '../../application/kept.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import type { VoiceController } from '../controller/controller.ts'
import { attachConnection, detachConnection } from '../controller/players.ts'
import { sessionEngine } from '../controller/session-engine.ts'
import { servedSession, voiceConnectionOf } from '../served-tab.ts'
import { ensureSharedNativeVoice } from '../shared-voice.ts'
import type { Voice } from '../voice.ts'
import { voiceLamps } from './lamps.ts'
import { introduceChannel } from './people.ts'

const USUAL_QUALITY = 6

/**
 * Binds the controller to the tab that it is to serve, and opens it where needed. Null when that fails, and where pages
 * play the voices.
 */
export async function ensureNativeVoiceController(voice: Voice): Promise<VoiceController | null> {
  if (!voiceConnectionOf(servedSession(voice))) return null
  const controller = await ensureSharedNativeVoice(voice)
  // People may have gone to another tab meanwhile.
  const session = servedSession(voice)
  const connection = voiceConnectionOf(session)
  if (!controller || !session || !connection) return null
  if (connection !== controller.connection) serve(voice, session, connection)
  return controller
}

function serve(voice: Voice, session: Session, connection: VoiceConnection): void {
  const { controller } = voice
  release(voice)
  voice.served = session
  attachConnection(controller, connection, voiceLamps(voice, session))
  session.model.nativeVoice = sessionEngine(controller)
  session.model.connection.signal.addEventListener('abort', leaveOf(voice))
  enterChannel(voice, session)
}

function release(voice: Voice): void {
  if (voice.served) voice.served.model.nativeVoice = null
  voice.served = null
}

/** The served tab is left with its connection. */
const leaveOf = keptBeside((voice: Voice) => () => {
  if (!voice.served?.model.connection.signal.aborted) return
  release(voice)
  detachConnection(voice.controller)
})

/** Introduces everybody on that server again. */
export function rewarmNativeVoiceClients(voice: Voice): void {
  if (voice.served) enterChannel(voice, voice.served)
}

function enterChannel(voice: Voice, session: Session): void {
  applyChannelEncoderCodec(voice, session)
  introduceChannel(voice, session)
}

export function channelChanged(voice: Voice, session: Session, channelId: bigint): void {
  if (session === voice.served && channelId === session.model.ownChannelId)
    applyChannelEncoderCodec(voice, session)
}

/** Channels for music want another sound than those for talk, and each says how good it is. */
function applyChannelEncoderCodec({ controller }: Voice, { model }: Session): void {
  const { channel_codec, channel_codec_quality } = model.channelMap.get(model.ownChannelId ?? 0n)?.raw ?? {}
  const codec = Number(channel_codec) === CODEC_OPUS_MUSIC ? CODEC_OPUS_MUSIC : CODEC_OPUS_VOICE
  const quality = Math.max(0, Math.min(10, parseInteger(channel_codec_quality, USUAL_QUALITY)))
  controller.engine.set_encoder_codec(codec, Math.round(voiceKibibytes(codec, quality) * 1024 * 8))
}
