import { t } from '../../i18n/app-locale.ts'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import type { LifecycleOperations } from '../../voice/contract.ts'

/** Tells people that they hear nobody, once until they hear others again. It is to be called every few seconds. */
export function createSpeakersCheck({ isAudible }: Pick<LifecycleOperations, 'isAudible'>) {
  const silence = keptForTab(() => ({ checks: 0 }))
  return (session: Session): void => {
    const kept = silence(session)
    kept.checks = isAudible() ? 0 : kept.checks + 1
    // A sound server that starts anew is back by then.
    if (kept.checks === 2) session.service.pushEvent(t('voice.speakersMissing'), 'warn')
  }
}
