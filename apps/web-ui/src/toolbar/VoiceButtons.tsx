import { formatBinding } from '@brondal/shared/hotkeys/binding.ts'
import { resolvePttBinding } from '../hotkeys/stored.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { choose } from '../menus/menu.ts'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { endsWhisper, microphoneTooltip } from './microphone.ts'
import { ToolbarIconButton } from './ToolbarIconButton.tsx'

/** Microphone, speakers and recording. */
export function VoiceButtons({ connected }: { connected: boolean }) {
  const t = useT()
  const { deafened, recording, micElsewhereActive, nativeVoice } = useClientStore((state) => state.voiceState)
  // The voice engine plays one server at a time. Pages play them all.
  const isElsewhere = !deafened && micElsewhereActive && nativeVoice
  const speakers = deafened ? 'toolbar.speakerUnmute' : 'toolbar.speakerMute'
  const isAway = useClientStore(({ away }) => away !== false)
  const { toggleDeafened, toggleWavRecording } = useClientStore.getState()

  return (
    <>
      <MicrophoneButton disabled={isAway} />
      <ToolbarIconButton
        icon={deafened || isElsewhere ? 'client-output_muted' : 'client-volume'}
        title={t(isElsewhere ? 'toolbar.soundElsewhere' : speakers)}
        active={deafened}
        disabled={isAway || isElsewhere}
        onClick={() => choose(toggleDeafened)}
      />
      <ToolbarIconButton
        icon={recording ? 'client-recording_stop' : 'client-recording_start'}
        title={t(recording ? 'toolbar.recordStop' : 'toolbar.recordStart')}
        active={recording}
        // It may have outlived the connection.
        disabled={!connected && !recording}
        onClick={toggleWavRecording}
      />
    </>
  )
}

function MicrophoneButton({ disabled }: { disabled: boolean }) {
  const t = useT()
  const voice = useClientStore((state) => state.voiceState)
  const key = formatBinding(resolvePttBinding(useSetting('brondal.hotkeys')), t)
  const { text, params, namesKey } = microphoneTooltip(voice)
  const isSilent = voice.muted && !voice.micElsewhereActive
  const { toggleMuted, endWhisper } = useClientStore.getState()
  const isEnding = endsWhisper(voice)
  const lines = [t(text, params)]
  if (namesKey) lines.push(`${t('settings.hotkeys.ptt')}: ${key}`)
  if (isEnding) lines.push(t('toolbar.endWhisper'))

  return (
    <ToolbarIconButton
      icon={microphoneIcon(isSilent, isEnding)}
      title={lines.join('\n')}
      active={isSilent}
      // People speak on another server, and can speak here instead.
      className={voice.muted && !isSilent ? 'claims-microphone' : ''}
      disabled={disabled}
      onClick={() => choose(isEnding ? endWhisper : toggleMuted)}
    />
  )
}

/** A whisper goes on until people end it: they see that the microphone is open. */
function microphoneIcon(isSilent: boolean, isWhispering: boolean): string {
  if (isWhispering) return 'client-whisper'
  return isSilent ? 'client-input_muted' : 'client-activate_microphone'
}
