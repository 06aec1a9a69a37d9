/*
 * Builds the microphone settings from three groups: the device, when people are heard, and how the
 * sound is processed. Voice state and devices are read once at the top and handed down, and
 * nothing is shown until there is a voice state. The activation group treats talk mode and
 * threshold as one record, so a change from either of its children goes out whole through
 * `setVoiceMode`. The processing group needs no voice state: its controls work on settings by name
 * and send their changes over the bridge.
 */
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { PersistentCheckbox, PersistentRange, SettingsGroup } from '../controls/controls.tsx'
import { useDragged } from '../controls/dragged.ts'
import { useAttempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { DeviceSettings } from './DeviceSettings.tsx'
import { shownDevice } from './device-choice.ts'
import { MicrophoneTest } from './MicrophoneTest.tsx'
import { canRunWebMicTest } from './microphone.ts'
import { TalkModeSettings } from './TalkModeSettings.tsx'
import { THRESHOLD_DEFAULT } from './threshold.ts'
import { type LiveDevices, useVoiceDevices, useVoiceState } from './use-voice.ts'

/** Which microphone people use, when they are heard, and what they sound like. */
export function MicrophoneSettings() {
  const voice = useVoiceState()
  const devices = useVoiceDevices()
  return (
    voice && (
      <>
        <DeviceSettings direction="input" voice={voice} devices={devices} />
        <ActivationGroup voice={voice} devices={devices} />
        <ProcessingGroup />
      </>
    )
  )
}

function ActivationGroup({ voice, devices: { list } }: { voice: VoiceState; devices: LiveDevices }) {
  const t = useT()
  const [error, attempt] = useAttempt()
  // Set by the microphone test, while `error` comes from a failed attempt. The group has room for
  // one text, and `error` wins.
  const [problem, setProblem] = useState('')
  const detector = useSetting('brondal.settings.audio.voiceActivationMode')
  const name = useSetting('brondal.settings.audio.inputDeviceName')
  const { setVoiceMode } = useClientStore.getState()
  // A voice state that leaves these fields undefined is shown as push-to-talk, so an unknown mode
  // never looks like continuous sending.
  const { pushToTalk = true, voiceActivation = false, activationThreshold = THRESHOLD_DEFAULT } = voice
  // `setVoiceMode` takes all three values together. Whoever calls `change` therefore spreads
  // `mode` first and replaces only their own part; a partial record would send undefined for the
  // rest.
  const [mode, change] = useDragged({ pushToTalk, voiceActivation, activationThreshold }, (next) =>
    attempt(() => setVoiceMode(next.voiceActivation, next.pushToTalk, next.activationThreshold)),
  )

  // A missing or empty list gives no microphone, and then a test cannot be started.
  const microphone = list?.inputs.length
    ? shownDevice(list.inputs, { id: voice.inputDeviceId, name })
    : undefined
  // Stays false until both the list and a microphone are known. After that it is true for a
  // microphone that the page cannot test by itself.
  const isNative = !!list && !!microphone && !canRunWebMicTest(microphone.id, list)
  // The detectors 'volume-gate' and 'hybrid' use the threshold, 'automatic' does not. Where it
  // does not count, the test gets undefined rather than a number, and its caption then shows no
  // threshold.
  const hasThreshold = mode.voiceActivation && detector !== 'automatic'
  return (
    <SettingsGroup title={t('settings.audio.activation')} error={error || problem}>
      <TalkModeSettings
        chosen={mode}
        onChange={(chosen) => change({ ...mode, ...chosen })}
        attempt={attempt}
      />
      <MicrophoneTest
        microphone={microphone}
        isNative={isNative}
        threshold={hasThreshold ? mode.activationThreshold : undefined}
        onThreshold={(threshold) => change({ ...mode, activationThreshold: threshold })}
        onProblem={setProblem}
      />
    </SettingsGroup>
  )
}

function ProcessingGroup() {
  const t = useT()
  const [error, attempt] = useAttempt()
  return (
    <SettingsGroup title={t('settings.audio.dsp')} error={error}>
      <PersistentRange
        setting="brondal.settings.audio.microphoneVolume"
        label={t('settings.audio.micVolume')}
        hint={t('settings.audio.micVolumeHint')}
        min={0}
        max={300}
        onChange={(percent) => attempt(() => brondalInvoke('voice.setMicrophoneVolume', percent))}
      />
      <PersistentRange
        setting="brondal.settings.audio.noiseSuppressionStrength"
        label={t('settings.audio.noiseSuppressionStrength')}
        hint={t('settings.audio.noiseSuppressionHint')}
        min={0}
        max={100}
        onChange={(strength) => {
          // On or off follows from the strength: 0 stores false, 35 stores true. This is written
          // outside the attempt, so it stays even if the request below fails.
          writeSetting('brondal.settings.audio.rnnoise', strength > 0)
          attempt(() => brondalInvoke('voice.setNoiseSuppression', strength))
        }}
      />
      <PersistentCheckbox
        setting="brondal.settings.audio.autoGain"
        label={t('settings.audio.autoGain')}
        hint={t('settings.audio.autoGainHint')}
        onChange={(isOn) => attempt(() => brondalInvoke('voice.setAutoGain', isOn))}
      />
      <PersistentCheckbox
        setting="brondal.settings.audio.echoCancellation"
        label={t('settings.audio.echoCancellation')}
        hint={t('settings.audio.echoCancellationHint')}
        onChange={(isOn) => attempt(() => brondalInvoke('voice.setEchoCancellation', isOn))}
      />
    </SettingsGroup>
  )
}
