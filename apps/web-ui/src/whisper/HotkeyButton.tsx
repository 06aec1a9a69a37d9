import { formatBinding, type HotkeyBinding } from '@brondal/shared/hotkeys/binding.ts'
import { useId } from 'react'
import { useHotkeyCapture } from '../hotkeys/capture.ts'
import { OtherUse } from '../hotkeys/OtherUse.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Shows a hotkey. A click waits for the next one, whichever key that is, and a right click clears it. */
export function HotkeyButton({
  label,
  hotkey,
  listId,
  onChange,
}: {
  label: string
  hotkey: HotkeyBinding
  listId: string
  onChange(hotkey: HotkeyBinding): void
}) {
  const t = useT()
  const id = useId()
  const { isCapturing, start } = useHotkeyCapture(onChange)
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
      <OtherUse hotkey={hotkey} ownId={listId} />
    </div>
  )
}
