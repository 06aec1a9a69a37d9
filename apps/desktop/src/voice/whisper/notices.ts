import type { WhisperErrorEvent } from '@brondal/shared/whisper/records.ts'
import { keptBeside } from '../../application/kept.ts'
import type { Voice } from '../voice.ts'

const REPEAT_AFTER_MS = 8000
/** A key that is still bouncing after a whisper tells nobody of an empty list. */
const QUIET_AFTER_WHISPER_MS = 2000

const MESSAGES: Record<WhisperErrorEvent['code'], string> = {
  list_empty: 'Whisper list is empty',
  targets_unresolved: 'Whisper targets could not be resolved',
  mic_muted: 'Microphone is muted',
  no_server_targets: 'No whisper targets found on server',
}

const noticesOf = keptBeside((_: Voice) => ({
  toldAt: new Map<WhisperErrorEvent['code'], number>(),
  whisperEndedAt: -Infinity,
}))

// The pages are told why nobody hears a whisper.

export const tellMicrophoneMuted = (voice: Voice) =>
  tell(voice, 'mic_muted', 'hold started while microphone muted — send blocked')

export const tellNobodyThere = (voice: Voice) =>
  tell(voice, 'no_server_targets', 'nobody to hear it on the server')

export function tellNobodyFound(voice: Voice, targetCount: number): void {
  const isQuiet = performance.now() - noticesOf(voice).whisperEndedAt < QUIET_AFTER_WHISPER_MS
  if (targetCount > 0)
    tell(voice, 'targets_unresolved', `${targetCount} target(s) stored, none of them is here`)
  else if (!isQuiet) tell(voice, 'list_empty', 'the list is empty')
}

export function noteWhisperEnded(voice: Voice): void {
  noticesOf(voice).whisperEndedAt = performance.now()
}

function tell(voice: Voice, code: WhisperErrorEvent['code'], logged: string): void {
  const { toldAt } = noticesOf(voice)
  const now = performance.now()
  if (now - (toldAt.get(code) ?? -Infinity) < REPEAT_AFTER_MS) return
  toldAt.set(code, now)
  console.warn(`[whisper] ${logged}`)
  voice.broadcast('voice.whisperFailed', { code, message: MESSAGES[code] })
}
