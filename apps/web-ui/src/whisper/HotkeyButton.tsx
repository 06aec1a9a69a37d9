import { formatBinding, type HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { useId } from 'react'
import { ACTION_IDS } from '../hotkeys/actions.ts'
import { useHotkeyCapture } from '../hotkeys/capture.ts'
import { currentHotkeys } from '../hotkeys/stored.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'

/** Shows a hotkey. A click waits for the next one, whichever key that is, and a right click clears it. */
export function HotkeyButton({
  label,
  hotkey,
  onChange,
}: {
  label: string
  hotkey: HotkeyBinding
  onChange(hotkey: HotkeyBinding): void
}) {
  const t = useT()
  const id = useId()
  const { isCapturing, start } = useHotkeyCapture(onChange)
  const hotkeys = currentHotkeys(useSetting('brondal.hotkeys'))
  const rival = ACTION_IDS.find((action) => hotkey && hotkeys[action] === hotkey)
  return (
    <div className="field">
      <span id={id}>{label}</span>
      <button
        type="button"
        id={`${id}-key`}
        aria-labelledby={`${id} ${id}-key`}
        aria-pressed={isCapturing}
        onClick={start}
        onContextMenu={(event) => {
          event.preventDefault()
          onChange('')
        }}
      >
        {isCapturing ? t('whisperLists.pressKey') : formatBinding(hotkey, t)}
      </button>
      {rival && (
        <small className="warn">{t('hotkeys.alsoFor', { action: t(`settings.hotkeys.${rival}`) })}</small>
      )}
    </div>
  )
}
