import { isAudioEngineAvailable } from '@brondal/voice-engine/devices/available.ts'
import { isNativeAvailable } from './load.ts'

const PAGE_VOICE = ['webaudio', 'web', 'js']

/** False where pages play and send the voices: because people want it so, or for want of a sound library. */
export function preferNativeVoice(): boolean {
  const wanted = process.env.BRD_VOICE?.toLowerCase() ?? ''
  return !PAGE_VOICE.includes(wanted) && isNativeAvailable() && isAudioEngineAvailable()
}
