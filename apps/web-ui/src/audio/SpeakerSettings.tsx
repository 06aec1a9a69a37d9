/*
 * Builds the speaker settings: the output device, the volumes with a test sound, and the playback
 * options. As with the microphone, nothing appears before there is a voice state. Master volume
 * and boost each send their own request with the new percentage, whereas the options share one
 * handler that applies them together. Each group has its own `attempt`, so an error shows up in
 * the group where it arose.
 */
import { brondalInvoke } from '../bridge/brondal.ts'
import {
  ChoiceRow,
  PersistentCheckbox,
  PersistentRange,
  SettingsGroup,
  SettingsRow,
  usePersistent,
} from '../controls/controls.tsx'
import { useAttempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ComfortNoiseLevel } from './ComfortNoiseLevel.tsx'
import { DeviceSettings } from './DeviceSettings.tsx'
import { useVoiceDevices, useVoiceState } from './use-voice.ts'
import { applyVoiceOptions } from './voice-options.ts'

/** By which speakers people hear, and how loud. */
export function SpeakerSettings() {
  const voice = useVoiceState()
  const devices = useVoiceDevices()
  return (
    voice && (
      <>
        <DeviceSettings direction="output" voice={voice} devices={devices} />
        <VolumeGroup hasSpeakers={devices.list?.outputs.length !== 0} />
        <OptionsGroup />
      </>
    )
  )
}

/**
 * `hasSpeakers` is false only when a device list is there and has no outputs. Without a list,
 * undefined differs from 0, so the test button stays usable.
 */
function VolumeGroup({ hasSpeakers }: { hasSpeakers: boolean }) {
  const t = useT()
  const [error, attempt] = useAttempt()
  // Goes behind the number: 50 gives `% (-6.0 dB)`. The sound pack volume below uses it too, but
  // has no `onChange` and so sends no request from here.
  const unit = (percent: number) => `% (${percentToDb(percent)})`
  return (
    <SettingsGroup error={error}>
      <PersistentRange
        setting="brondal.settings.audio.masterVolume"
        label={t('settings.audio.voiceVolume')}
        min={0}
        max={100}
        unit={unit}
        onChange={(percent) => attempt(() => brondalInvoke('voice.setMasterVolume', percent))}
      />
      <PersistentRange
        setting="brondal.settings.audio.playbackBoost"
        label={t('settings.audio.playbackBoost')}
        hint={t('settings.audio.playbackBoostHint')}
        min={100}
        max={200}
        step={5}
        unit={unit}
        onChange={(percent) => attempt(() => brondalInvoke('voice.setPlaybackBoost', percent))}
      />
      <PersistentRange
        setting="brondal.settings.audio.soundpackVolume"
        label={t('settings.audio.soundPackVolume')}
        min={0}
        max={100}
        unit={unit}
      />
      <SettingsRow label={t('extensions.testSound')}>
        <button
          type="button"
          className="test-tone"
          disabled={!hasSpeakers}
          title={hasSpeakers ? undefined : t('settings.audio.noDevice')}
          onClick={() => attempt(() => useClientStore.getState().hearSound('sound.test'))}
        >
          {t('settings.audio.playTestTone')}
        </button>
      </SettingsRow>
    </SettingsGroup>
  )
}

/**
 * Each name in the list serves twice, as the end of the setting's key and as the end of its
 * label's key. A new option needs both. `as const` keeps the names literal, so the keys built from
 * them can be type-checked.
 */
function OptionsGroup() {
  const t = useT()
  const [error, attempt] = useAttempt()
  const apply = () => attempt(applyVoiceOptions)
  return (
    <SettingsGroup title={t('settings.audio.options')} error={error}>
      {(['autoVolume', 'ownMicClicks', 'force3dPositions', 'otherMicClicks', 'comfortNoise'] as const).map(
        (name) => (
          <PersistentCheckbox
            key={name}
            setting={`brondal.settings.audio.${name}`}
            label={t(`settings.audio.${name}`)}
            onChange={apply}
          />
        ),
      )}
      <ComfortNoiseLevel onChange={apply} />
      <ChoiceRow
        {...usePersistent('brondal.settings.audio.monoSoundMode', apply)}
        label={t('settings.audio.monoExtension')}
        options={[
          ['stereo', t('settings.audio.monoToStereo')],
          ['center', t('settings.audio.monoToCenter')],
          ['surround', t('settings.audio.monoToSurround')],
        ]}
      />
    </SettingsGroup>
  )
}

/**
 * Counts decibels of amplitude, where doubling adds about 6. The labels for single clients in
 * client-volume.ts count 10 for a doubling, so 200 percent reads 6.0 dB here and +10.0 dB there.
 */
export function percentToDb(percent: number): string {
  // The logarithm of 0 is -Infinity and that of a negative number NaN; neither should be shown.
  if (percent <= 0) return '-∞ dB'
  const decibels = 20 * Math.log10(percent / 100)
  // Rounding comes before `toFixed`, so a tiny negative value reads 0.0 and not -0.0. For 99
  // percent, -0.087 becomes -0.1.
  return `${(Math.round(decibels * 10) / 10).toFixed(1)} dB`
}
