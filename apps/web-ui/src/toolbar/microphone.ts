import type { TextKey, TextParams } from '@brondal/shared/i18n/translator.ts'
import type { VoiceState } from '@brondal/shared/voice/records.ts'

type Tooltip = { text: TextKey; params?: TextParams; namesKey?: boolean }

/** What people read at the button of their microphone. */
export function microphoneTooltip(voice: VoiceState, isAway: boolean): Tooltip {
  const { muted, pushToTalk, micElsewhereActive, whisperHeld, whisperTarget } = voice
  const name = whisperTarget?.nickname || whisperTarget?.label
  const isWhispering = whisperHeld && !micElsewhereActive
  if (isWhispering && name) return { text: 'toolbar.whisperActiveTarget', params: { name } }
  if (isWhispering) return { text: 'toolbar.whisperActive' }
  // Whoever holds the key now is heard there.
  if (micElsewhereActive) return { text: isAway ? 'toolbar.micMute' : 'toolbar.micClaim' }
  if (pushToTalk) return { text: muted ? 'toolbar.micMutedPtt' : 'toolbar.micOnPtt', namesKey: true }
  return { text: muted ? 'toolbar.micUnmute' : 'toolbar.micMute' }
}

/** A click ends it: whoever it went to may have left, and their menu with them. A muted microphone opens first. */
export const endsWhisper = ({ whisperHeld, muted }: VoiceState) => !!whisperHeld && !muted
