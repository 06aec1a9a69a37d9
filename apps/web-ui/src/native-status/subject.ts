import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { newLogLine, withLogLine } from '../event-log/subject.ts'
import { t } from '../i18n/language.ts'
import type { SetClientState, Subject } from '../store/subject.ts'

/** Tells at the start when there can be no connection, or no sound. */
export const nativeStatus: Subject<object> = {
  started(set, _get, allRead) {
    // What the window shows comes first.
    if (isServed('natives.getStatus')) allRead.then(() => warnOfMissing(set)).catch(() => {})
  },
}

async function warnOfMissing(set: SetClientState) {
  const { connectionUsable, audioUsable } = await brondalInvoke('natives.getStatus')
  const warn = (kind: string, text: string) =>
    set((state) => withLogLine(state, newLogLine(kind, text, 'warn')))
  if (connectionUsable === false) warn('native', t('nativeStatus.noConnection'))
  else if (audioUsable === false) warn('audio', t('nativeStatus.noAudio'))
}
