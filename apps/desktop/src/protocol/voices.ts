import type { ServerConnection } from '@brondal/native-bridge/connection-module.ts'
import { preferNativeVoice } from '@brondal/native-bridge/prefer-native-voice.ts'
import type { createClientEvents } from './client-events.ts'
import { type createTurns, oneStep } from './turns.ts'

/** The voice engine gets the voices from the connection itself, and we only hear whose they are. Pages need them all. */
export function listenToVoices(
  connection: ServerConnection,
  events: ReturnType<typeof createClientEvents>,
  turns: ReturnType<typeof createTurns>,
): void {
  if (connection._voice_connection?.connect_audio && preferNativeVoice()) {
    connection.callback_voice_heard = (clientId, isWhisper) =>
      turns.add(oneStep(() => events.emit('voiceHeard', { clientId, isWhisper })))
  } else {
    connection.callback_voice_data = (data, clientId, codec, isWhisper) =>
      events.emit('voiceData', { clientId, codec, data, isWhisper })
  }
}
