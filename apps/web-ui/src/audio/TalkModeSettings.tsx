/*
 * Offers three ways to talk as radio buttons, each with its own extras: the key for push-to-talk
 * and the detector for voice activation. The component does not keep the chosen mode; it reports a
 * choice through `onChange` and shows what comes back in `chosen`. Detector and talk key, by
 * contrast, are read from the settings here. The release delay stands between the choices and is
 * shown in every mode.
 */
import { formatBinding, type HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import type { ReactNode } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import type { Attempt } from '../controls/use-attempt.ts'
import { useHotkeyCapture } from '../hotkeys/capture.ts'
import { talkKeyHint, useKeyReach } from '../hotkeys/key-reach.ts'
import { bindHotkey, resolvePttBinding } from '../hotkeys/stored.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting, writeSetting } from '../settings/settings.ts'
import { ReleaseDelay } from './ReleaseDelay.tsx'

/**
 * Two flags stand for three modes: both false means continuous. The choices below never set both
 * to true, and whoever passes `chosen` should not either, since two radio buttons would then claim
 * to be checked.
 */
type TalkMode = { pushToTalk: boolean; voiceActivation: boolean }

const DETECTOR = 'brondal.settings.audio.voiceActivationMode'
/**
 * The order here is the order in the menu. Every mode the setting can hold needs a row, because
 * the hint is looked up with `find` and a missing row would throw while rendering.
 */
const DETECTORS = [
  { mode: 'automatic', name: 'vadAutomatic', hint: 'vadModeHintAutomatic' },
  { mode: 'volume-gate', name: 'volumeGate', hint: 'vadModeHintVolumeGate' },
  { mode: 'hybrid', name: 'vadHybrid', hint: 'vadModeHintHybrid' },
] as const

/** When people are heard: while they hold a key, always, or whenever they speak. */
export function TalkModeSettings({
  chosen,
  onChange,
  attempt,
}: {
  chosen: TalkMode
  onChange(mode: TalkMode): void
  attempt: Attempt
}) {
  const t = useT()
  const detector = useSetting(DETECTOR)
  const { pushToTalk, voiceActivation } = chosen
  const talkKey = resolvePttBinding(useSetting('brondal.hotkeys'))
  const keyReach = useKeyReach()

  // The setting is written first and outside the attempt. If the request fails, the error is shown
  // but the menu keeps the new detector.
  function detect(mode: typeof detector) {
    writeSetting(DETECTOR, mode)
    attempt(() => brondalInvoke('voice.setVoiceActivationMode', mode))
  }

  return (
    <>
      <Choice
        label={t('settings.audio.pushToTalk')}
        hint={t(talkKeyHint(keyReach, talkKey), { key: formatBinding(talkKey, t) })}
        isChosen={pushToTalk}
        onChoose={() => onChange({ pushToTalk: true, voiceActivation: false })}
      >
        <PushToTalkKey binding={talkKey} />
      </Choice>
      <ReleaseDelay attempt={attempt} />
      <Choice
        label={t('settings.audio.continuous')}
        isChosen={!pushToTalk && !voiceActivation}
        onChoose={() => onChange({ pushToTalk: false, voiceActivation: false })}
      />
      <Choice
        label={t('settings.audio.voiceActivation')}
        hint={t(`settings.audio.${DETECTORS.find(({ mode }) => mode === detector)!.hint}`)}
        isChosen={voiceActivation}
        onChoose={() => onChange({ pushToTalk: false, voiceActivation: true })}
      >
        <select
          aria-label={t('settings.audio.mode')}
          value={detector}
          disabled={!voiceActivation}
          onChange={({ target }) => detect(target.value as typeof detector)}
        >
          {DETECTORS.map(({ mode, name }) => (
            <option key={mode} value={mode}>
              {t(`settings.audio.${name}`)}
            </option>
          ))}
        </select>
      </Choice>
    </>
  )
}

/**
 * The shared `name` makes all choices one radio group, so the arrow keys move between them.
 * `children` stand outside the label: a click on the key button or the menu does not choose the
 * mode as well.
 */
function Choice({
  label,
  hint,
  isChosen,
  onChoose,
  children,
}: {
  label: string
  hint?: string
  isChosen: boolean
  onChoose(): void
  children?: ReactNode
}) {
  return (
    <div className="settings-row talk-mode">
      <label>
        <input type="radio" name="talk-mode" checked={isChosen} onChange={onChoose} />
        {label}
        {hint && <small className="muted">{hint}</small>}
      </label>
      <div className="control">{children}</div>
    </div>
  )
}

/**
 * While it captures, the button asks for a key instead of showing the current one. What is
 * captured is bound to 'ptt'.
 */
function PushToTalkKey({ binding }: { binding: HotkeyBinding }) {
  const t = useT()
  const { isCapturing, start } = useHotkeyCapture((captured) => bindHotkey('ptt', captured))
  return (
    <button type="button" title={t('settings.audio.hotkey')} aria-pressed={isCapturing} onClick={start}>
      {isCapturing ? t('settings.hotkeys.pressKey') : formatBinding(binding, t)}
    </button>
  )
}
