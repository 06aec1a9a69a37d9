/*
 * Draws a slider from 0 to 100 that shows a stored setting. Each move writes the setting and sends
 * the same number over the bridge.
 */
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting, writeSetting } from '../settings/settings.ts'

const SETTING = 'brondal.settings.audio.masterVolume'

/** How loud people hear everybody. */
export function MasterVolumeToolbar() {
  const t = useT()
  const percent = useSetting(SETTING)

  // The slider shows the setting, not the answer of the bridge, so it stays where people put it
  // even when the call fails.
  function change(next: number) {
    writeSetting(SETTING, next)
    brondalInvoke('voice.setMasterVolume', next).catch(() => {})
  }

  return (
    <label className="master-volume" title={t('toolbar.masterVolume')}>
      <SpriteIcon id="client-volume" size={22} />
      <input
        type="range"
        min={0}
        max={100}
        aria-label={t('toolbar.masterVolume')}
        value={percent}
        onChange={(event) => change(event.target.valueAsNumber)}
      />
    </label>
  )
}
