import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { useDragged } from '../controls/dragged.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { shownDevice, systemDefaultDeviceName } from './device-choice.ts'
import { offersSystemDefaultDeviceEntry, type VoiceDevice } from './devices.ts'

/** A list of microphones, or of speakers. `names` are the attributes that give the field its name. */
export function DevicePicker({
  names,
  devices,
  chosen,
  onChange,
  onRefresh,
}: {
  names: object
  /** Absent until they are known. */
  devices?: VoiceDevice[]
  chosen: AudioDeviceSelection
  /** If it answers a promise, people see what they chose until it settles. */
  onChange(device: AudioDeviceSelection): unknown
  onRefresh(): unknown
}) {
  const t = useT()
  const [latest, choose] = useDragged(chosen, onChange)
  const listed = devices ?? []
  const shown = shownDevice(listed, latest)
  const systemDefault = systemDefaultDeviceName(listed)
  const nameOf = (id: string) => listed.find((device) => device.id === id)?.name ?? ''

  return (
    <>
      <button
        type="button"
        className="quiet refresh-devices"
        title={t('settings.audio.refresh')}
        aria-label={t('settings.audio.refresh')}
        onClick={onRefresh}
      >
        <SpriteIcon id="client-refresh" />
      </button>
      <select
        {...names}
        value={shown.id}
        title={shown.name || systemDefault}
        disabled={listed.length === 0}
        onChange={({ target }) => choose({ id: target.value, name: nameOf(target.value) })}
      >
        {listed.length === 0 && (
          <option value={shown.id}>
            {devices ? t('settings.audio.noDevice') : chosen.name || t('settings.audio.systemDefault')}
          </option>
        )}
        {listed.length > 0 && offersSystemDefaultDeviceEntry() && (
          <option value="default">
            {t('settings.audio.systemDefault')}
            {systemDefault && ` (${systemDefault})`}
          </option>
        )}
        {listed.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
    </>
  )
}
