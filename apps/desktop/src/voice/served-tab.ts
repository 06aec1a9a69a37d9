import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import type { Session } from '../session/session.ts'
import type { Voice } from './voice.ts'

/** Of the tab that the sound devices are to serve. Null while that is not connected. */
export function servedSession({ connection }: Voice): Session | null {
  const tabId = connection.getVoiceBindConnectionId()
  const session = tabId ? connection.trySession(tabId) : null
  return session?.model.state === 'connected' ? session : null
}

/** Whether they serve it already. */
export function isServingTab(voice: Voice): boolean {
  const { engine, connection } = voice.controller
  const handle: unknown = servedSession(voice)?.model.client?.getNativeHandle()
  return !!handle && handle === connection && engine.initialized()
}

/** Of those whom people hear now. */
export const heardSession = (voice: Voice) => (isServingTab(voice) ? servedSession(voice) : null)

/** False where pages play voices. */
export const usesNativeVoice = (voice: Voice) => voiceConnectionOf(servedSession(voice)) !== null

/** Null where pages play the voices: on foreign modules, without a sound library, and where people want it so. */
export function voiceConnectionOf(session: Session | null): VoiceConnection | null {
  const handle = session?.model.client?.getNativeHandle() as Partial<VoiceConnection> | undefined
  const hasVoice = !!handle?._voice_connection?.connect_audio
  return hasVoice && preferNativeVoice() ? (handle as VoiceConnection) : null
}
