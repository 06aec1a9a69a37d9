/*
 * Offers a checkbox for the delay and a slider from 0 to 2 seconds in steps of 0.1. They are two
 * separate settings, so switching the delay off only disables the slider and keeps its length. A
 * change to either goes through the same `apply`, and failures end up with the `attempt` of the
 * parent.
 */
import { SettingsRow, usePersistent } from '../controls/controls.tsx'
import { useDragged } from '../controls/dragged.ts'
import type { Attempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { getIntlLocale } from '../i18n/language.ts'
import { applyVoiceOptions } from './voice-options.ts'

/** How long the microphone stays open after the push-to-talk key. */
export function ReleaseDelay({ attempt }: { attempt: Attempt }) {
  const t = useT()
  // Passes no value on: `applyVoiceOptions` has to find the current options itself.
  const apply = () => attempt(applyVoiceOptions)
  const delay = usePersistent('brondal.settings.audio.pttDelay', apply)
  const length = usePersistent('brondal.settings.audio.pttDelaySec', apply)
  // Slider and readout both show `seconds`, so they agree during a drag.
  const [seconds, dragTo] = useDragged(length.value, length.onChange)
  return (
    <SettingsRow label={t('settings.audio.pttReleaseDelay')}>
      {(names) => (
        <>
          <input
            type="range"
            min={0}
            max={2}
            step={0.1}
            value={seconds}
            disabled={!delay.value}
            aria-label={`${t('settings.audio.pttReleaseDelay')} (${t('settings.audio.seconds')})`}
            onChange={({ target }) => dragTo(target.valueAsNumber)}
          />
          <output>
            {/* Persian has digits of its own, for dates and times alone. */}
            {seconds.toLocaleString(getIntlLocale(), { numberingSystem: 'latn' })}{' '}
            {t('settings.audio.seconds')}
          </output>
          <input
            {...names}
            type="checkbox"
            checked={delay.value}
            onChange={({ target }) => delay.onChange(target.checked)}
          />
        </>
      )}
    </SettingsRow>
  )
}
