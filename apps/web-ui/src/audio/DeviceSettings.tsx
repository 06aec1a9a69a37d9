import { type NativeAudioBackend, nativeAudioBackendsForPlatform } from '@brondal/shared/audio/backends.ts'
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ChoiceRow, SettingsGroup, SettingsRow, usePersistent } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { readSetting, useSetting } from '../settings/settings.ts'
import './audio-settings.css'
import { hostPlatform } from '../bridge/host-platform.ts'
import { useAttempt } from '../controls/use-attempt.ts'
import { AudioSettingsApplyBar } from './AudioSettingsApplyBar.tsx'
import { chooseDevice, type Direction } from './choose-device.ts'
import { DevicePicker } from './DevicePicker.tsx'
import type { LiveDevices } from './use-voice.ts'

const WORDS = { input: 'capture', output: 'playback' } as const

/** Which microphone or speakers people use, and in which way of the system. */
export function DeviceSettings({
  direction,
  voice,
  devices: { list, refresh },
}: {
  direction: Direction
  voice: VoiceState
  devices: LiveDevices
}) {
  const t = useT()
  const [error, attempt] = useAttempt()
  const word = WORDS[direction]
  const [changes, setChanges] = useState(0)
  const name = useSetting(`brondal.settings.audio.${direction}DeviceName`)

  function change(act: () => Promise<unknown>) {
    setChanges(changes + 1)
    return attempt(act)
  }

  return (
    <SettingsGroup error={error}>
      <ChoiceRow
        {...usePersistent(`brondal.settings.audio.${word}Backend`, () => change(listTheirDevices))}
        label={withoutColon(t(`settings.audio.${word}Mode`))}
        options={BACKENDS.map((backend) => [backend, t(`settings.audio.${textOf(backend)}`)])}
      />
      <SettingsRow label={withoutColon(t(`settings.audio.${word}Device`))}>
        {(names) => (
          <DevicePicker
            names={names}
            devices={list?.[`${direction}s`]}
            chosen={{ id: voice[`${direction}DeviceId`], name }}
            onChange={(device) => change(() => chooseDevice(direction, device))}
            onRefresh={() => attempt(refresh)}
          />
        )}
      </SettingsRow>
      {/* What it says is about the last choice. */}
      <AudioSettingsApplyBar key={changes} voice={voice} attempt={attempt} />
    </SettingsGroup>
  )
}

const BACKENDS = nativeAudioBackendsForPlatform(hostPlatform)
const textOf = (backend: NativeAudioBackend) => (backend === 'auto' ? 'autoMode' : backend)

const listTheirDevices = () =>
  brondalInvoke('voice.setAudioBackends', {
    captureBackend: readSetting('brondal.settings.audio.captureBackend'),
    playbackBackend: readSetting('brondal.settings.audio.playbackBackend'),
  })

const withoutColon = (label: string) => label.replace(/:$/, '')
