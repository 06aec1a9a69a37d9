import { formatBinding, type HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { useId } from 'react'
import { useHotkeyCapture } from '../hotkeys/capture.ts'
import { isClearingKey } from '../hotkeys/stored.ts'
import { useT } from '../i18n/I18nProvider.tsx'

/** Shows a hotkey. A click waits for the next one. A right click clears it, and so does Delete in place of the next. */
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
  const { isCapturing, start } = useHotkeyCapture((captured) =>
    onChange(isClearingKey(captured) ? '' : captured),
  )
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
    </div>
  )
}
