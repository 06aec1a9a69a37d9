/*
 * Draws the buttons that put tags into a textarea owned by the caller. The toolbar keeps no text
 * itself: each action reads the textarea through `area` at that moment, works out the replacement
 * and hands it to `replaceSelection`. Bold, italic, underline and colour wrap the selection, while
 * the rule is inserted as a single tag.
 */
import type { RefObject } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { insertAtCursor, replaceSelection, wrapTextareaSelection } from './text-area.ts'

const FIRST_COLOR = '#3399ff'

const STYLES = [
  { tag: 'b', label: 'channelDescription.bold', icon: 'client-textformat_bold' },
  { tag: 'i', label: 'channelDescription.italic', icon: 'client-textformat_italic' },
  { tag: 'u', label: 'channelDescription.underline', icon: 'client-textformat_underline' },
] as const

/** Writes the tags that a description is formatted with. */
export function FormatToolbar({
  area,
  isDisabled,
}: {
  area: RefObject<HTMLTextAreaElement | null>
  isDisabled: boolean
}) {
  const t = useT()
  // `area.current` is read on use and not while drawing: the editor draws the toolbar together
  // with its textarea, so the ref is still null the first time.
  const wrap = (open: string, close: string) =>
    replaceSelection(area.current!, wrapTextareaSelection(area.current!, open, close))

  /** React's own event would tell every colour that people pass on their way. */
  function hearChosenColor(input: HTMLInputElement) {
    // The colour is read when the choice is made. Choosing `#ff0000` wraps the selection in
    // `[color=#ff0000]` and `[/color]`.
    const choose = () => wrap(`[color=${input.value}]`, '[/color]')
    input.addEventListener('change', choose)
    // React calls this when it lets go of the ref. The ref function is a new one at each drawing,
    // so without it the listeners would pile up and one choice would wrap the text several times.
    return () => input.removeEventListener('change', choose)
  }

  return (
    <fieldset className="format-toolbar" aria-label={t('channelDescription.toolbar')} disabled={isDisabled}>
      {STYLES.map(({ tag, label, icon }) => (
        <button
          key={tag}
          type="button"
          title={t(label)}
          aria-label={t(label)}
          onClick={() => wrap(`[${tag}]`, `[/${tag}]`)}
        >
          <SpriteIcon id={icon} />
        </button>
      ))}
      <label className="color" title={t('channelDescription.color')}>
        <SpriteIcon id="client-textformat_foreground" />
        <input
          ref={hearChosenColor}
          type="color"
          defaultValue={FIRST_COLOR}
          aria-label={t('channelDescription.color')}
        />
      </label>
      <button
        type="button"
        title={t('channelDescription.hr')}
        aria-label={t('channelDescription.hr')}
        onClick={() => replaceSelection(area.current!, insertAtCursor(area.current!, '[hr]'))}
      >
        —
      </button>
    </fieldset>
  )
}
