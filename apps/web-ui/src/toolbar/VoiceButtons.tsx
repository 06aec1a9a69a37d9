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
      <MicrophoneButton isAway={isAway} />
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

function MicrophoneButton({ isAway }: { isAway: boolean }) {
  const t = useT()
  const voice = useClientStore((state) => state.voiceState)
  const key = formatBinding(resolvePttBinding(useSetting('brondal.hotkeys')), t)
  const { text, params, namesKey } = microphoneTooltip(voice, isAway)
  const isSilent = voice.muted && !voice.micElsewhereActive
  const { toggleMuted, setMuted, endWhisper } = useClientStore.getState()
  // Whoever is away cannot speak here, but can end what others hear elsewhere.
  const toggle = isAway ? () => setMuted(true, { isHeard: true }) : toggleMuted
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
      className={voice.muted && !isSilent && !isAway ? 'claims-microphone' : ''}
      disabled={isAway && isSilent}
      onClick={() => choose(isEnding ? endWhisper : toggle)}
    />
  )
}

/** A whisper goes on until people end it: they see that the microphone is open. */
function microphoneIcon(isSilent: boolean, isWhispering: boolean): string {
  if (isWhispering) return 'client-whisper'
  return isSilent ? 'client-input_muted' : 'client-activate_microphone'
}
