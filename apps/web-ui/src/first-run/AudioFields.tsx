import { useId } from 'react'
import { DevicePicker } from '../audio/DevicePicker.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { type AudioChoice, DEVICES } from './audio-choice.ts'

export function AudioFields({ audio, onRefresh }: { audio: AudioChoice; onRefresh(): unknown }) {
  const t = useT()
  const id = useId()
  return DEVICES.map(({ direction, label }) => (
    <div key={direction} className="setup-device">
      <label htmlFor={id + direction}>{t(label)}</label>
      <DevicePicker
        names={{ id: id + direction }}
        devices={audio.devices(direction)}
        chosen={audio.chosen(direction)}
        onChange={(device) => audio.choose(direction, device)}
        onRefresh={onRefresh}
      />
    </div>
  ))
}
