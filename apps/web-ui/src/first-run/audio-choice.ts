import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { useState } from 'react'
import { chooseDevice, type Direction } from '../audio/choose-device.ts'
import { shownDevice, systemDefaultDeviceName } from '../audio/device-choice.ts'
import { useVoiceDevices } from '../audio/use-voice.ts'
import { t } from '../i18n/language.ts'
import { useSetting } from '../settings/settings.ts'

export const DEVICES = [
  { direction: 'input', label: 'setupWizard.microphone' },
  { direction: 'output', label: 'setupWizard.speakers' },
] as const

export type AudioChoice = ReturnType<typeof useAudioChoice>

/** The microphone and the speakers that new people choose. What they leave alone stays as it is. */
export function useAudioChoice() {
  const { list, refresh } = useVoiceDevices()
  const [choice, setChoice] = useState<Partial<Record<Direction, AudioDeviceSelection>>>({})
  const kept = { input: useKeptDevice('input'), output: useKeptDevice('output') }
  const devices = (direction: Direction) => list?.[`${direction}s`]
  const chosen = (direction: Direction) => choice[direction] ?? kept[direction]

  return {
    devices,
    refresh,
    chosen,
    choice,
    choose: (direction: Direction, device: AudioDeviceSelection) =>
      setChoice((before) => ({ ...before, [direction]: device })),
    apply: () =>
      Promise.all(
        DEVICES.map(({ direction }) => choice[direction] && chooseDevice(direction, choice[direction])),
      ),
    nameOf(direction: Direction): string {
      const listed = devices(direction) ?? []
      if (devices(direction)?.length === 0) return t('settings.audio.noDevice')
      const { name } = shownDevice(listed, chosen(direction))
      return name || systemDefaultDeviceName(listed) || t('settings.audio.defaultDevice')
    },
  }
}

const useKeptDevice = (direction: Direction): AudioDeviceSelection => ({
  id: useSetting(`brondal.settings.audio.${direction}DeviceId`),
  name: useSetting(`brondal.settings.audio.${direction}DeviceName`),
})
