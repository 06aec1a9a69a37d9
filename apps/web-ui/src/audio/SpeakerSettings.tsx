import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { PersistentRange, SettingsGroup, SettingsRow } from '../settings/controls.tsx'
import { playSound } from '../sound-packs/play-sound.ts'
import { DeviceSettings } from './DeviceSettings.tsx'
import { useAttempt } from './use-attempt.ts'
import { useVoiceDevices, useVoiceState } from './use-voice.ts'

/** By which speakers people hear, and how loud. */
export function SpeakerSettings() {
  const voice = useVoiceState()
  const devices = useVoiceDevices()
  return (
    voice && (
      <>
        <DeviceSettings direction="output" voice={voice} devices={devices} />
        <VolumeGroup hasSpeakers={devices.list?.outputs.length !== 0} />
      </>
    )
  )
}

function VolumeGroup({ hasSpeakers }: { hasSpeakers: boolean }) {
  const t = useT()
  const [error, attempt] = useAttempt()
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
          onClick={() => attempt(() => playSound('sound.test'))}
        >
          {t('settings.audio.playTestTone')}
        </button>
      </SettingsRow>
    </SettingsGroup>
  )
}

export function percentToDb(percent: number): string {
  if (percent <= 0) return '-∞ dB'
  const decibels = 20 * Math.log10(percent / 100)
  return `${(Math.round(decibels * 10) / 10).toFixed(1)} dB`
}
