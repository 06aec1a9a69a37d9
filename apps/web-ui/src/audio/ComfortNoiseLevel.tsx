import { SettingsRow, usePersistent } from '../controls/controls.tsx'
import { useDragged } from '../controls/dragged.ts'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'

const RANGE = { min: -80, max: -20 }

/** How loud the noise is that fills silence. */
export function ComfortNoiseLevel({ onChange }: { onChange(): void }) {
  const t = useT()
  const isOff = !useSetting('brondal.settings.audio.comfortNoise')
  const stored = usePersistent('brondal.settings.audio.comfortNoiseDb', onChange)
  const [decibels, dragTo] = useDragged(stored.value, stored.onChange)
  return (
    <SettingsRow label={t('settings.audio.comfortNoiseLevel')}>
      {(names) => (
        <>
          {t('settings.audio.quiet')}
          <input
            {...names}
            {...RANGE}
            type="range"
            value={decibels}
            disabled={isOff}
            onChange={({ target }) => dragTo(target.valueAsNumber)}
          />
          {t('settings.audio.loud')}
          <NumberInput
            {...RANGE}
            usual={-60}
            value={decibels}
            disabled={isOff}
            aria-label={`${t('settings.audio.comfortNoiseLevel')} (dB)`}
            onChange={dragTo}
          />
          dB
        </>
      )}
    </SettingsRow>
  )
}
