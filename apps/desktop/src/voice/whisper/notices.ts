import type { WhisperErrorEvent } from '@brondal/shared/whisper/records.ts'
import type { Tell } from '../../windows/broadcast.ts'

const REPEAT_AFTER_MS = 8000
/** A key that is still bouncing after a whisper tells nobody of an empty list. */
const QUIET_AFTER_WHISPER_MS = 2000

const MESSAGES: Record<WhisperErrorEvent['code'], string> = {
  list_empty: 'Whisper list is empty',
  targets_unresolved: 'Whisper targets could not be resolved',
  mic_muted: 'Microphone is muted',
  no_server_targets: 'No whisper targets found on server',
}

/** Tells the pages why nobody hears a whisper. */
export function createWhisperNotices(broadcast: Tell) {
  const toldAt = new Map<WhisperErrorEvent['code'], number>()
  let endedAt = -Infinity

  function tell(code: WhisperErrorEvent['code'], logged: string): void {
    const now = Date.now()
    if (now - (toldAt.get(code) ?? -Infinity) < REPEAT_AFTER_MS) return
    toldAt.set(code, now)
    console.warn(`[whisper] ${logged}`)
    broadcast('voice.whisperFailed', { code, message: MESSAGES[code] })
  }

  return {
    whisperEnded() {
      endedAt = Date.now()
    },
    microphoneMuted: () => tell('mic_muted', 'hold started while microphone muted — send blocked'),
    nobodyThere: () => tell('no_server_targets', 'nobody to hear it on the server'),
    nobodyFound(targetCount: number) {
      if (targetCount > 0) tell('targets_unresolved', `${targetCount} target(s) stored, none of them is here`)
      else if (Date.now() - endedAt >= QUIET_AFTER_WHISPER_MS) tell('list_empty', 'the list is empty')
    },
  }
}
