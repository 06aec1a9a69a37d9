import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { SettingsRow } from '../controls/controls.tsx'
import type { Attempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { readSetting } from '../settings/settings.ts'

/** Uses the chosen modes, and opens devices anew that are stuck. */
export function AudioSettingsApplyBar({
  voice: { inputDeviceId, outputDeviceId },
  attempt,
}: {
  voice: VoiceState
  attempt: Attempt
}) {
  const t = useT()
  const [isApplying, setApplying] = useState(false)
  const [outcome, setOutcome] = useState<'restarted' | 'savedPendingConnect'>()

  async function apply() {
    setApplying(true)
    setOutcome(undefined)
    await attempt(async () => {
      // The main process knows their names.
      const { restarted } = await brondalInvoke('voice.applyAudioSettings', {
        inputDeviceId,
        outputDeviceId,
        captureBackend: readSetting('brondal.settings.audio.captureBackend'),
        playbackBackend: readSetting('brondal.settings.audio.playbackBackend'),
      })
      setOutcome(restarted ? 'restarted' : 'savedPendingConnect')
    })
    setApplying(false)
  }

  const button = t('settings.audio.apply')
  return (
    <SettingsRow label={outcome ? t(`settings.audio.${outcome}`) : t('voice.modeNeedsApply', { button })}>
      <button type="button" disabled={isApplying} onClick={apply}>
        {isApplying ? t('settings.audio.applying') : button}
      </button>
    </SettingsRow>
  )
}
