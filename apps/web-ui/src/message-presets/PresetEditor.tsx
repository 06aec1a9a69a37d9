import { type SubmitEvent, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { TabbedPanel } from '../tabs/TabbedPanel.tsx'
import {
  addMessagePreset,
  removeMessagePreset,
  updateMessagePreset,
  useMessagePresets,
  whyPresetIsRefused,
} from './message-presets.ts'
import { MAX_MESSAGE_LENGTH, type MessagePreset, type PresetCategory } from './preset.ts'
import './message-presets.css'

/** As the texts of each category are named. */
const NAMES = { away: 'Away', kick: 'Kick', ban: 'Ban' } as const

/** The texts that people keep for being away, for kicks and for bans. */
export function PresetEditor() {
  const t = useT()
  const [shown, setShown] = useState<PresetCategory>('away')
  const counts = {
    away: useMessagePresets('away').length,
    kick: useMessagePresets('kick').length,
    ban: useMessagePresets('ban').length,
  }
  const tabs = (['away', 'kick', 'ban'] as const).map((id) => ({
    id,
    title: `${t(`settings.messages.preset${NAMES[id]}`)} (${counts[id]})`,
  }))
  return (
    <div className="preset-editor">
      <TabbedPanel tabs={tabs} shown={shown} onShow={(id) => setShown(id)}>
        <CategoryEditor key={shown} category={shown} />
      </TabbedPanel>
    </div>
  )
}

/** People write a new text, or choose one to change it. */
function CategoryEditor({ category }: { category: PresetCategory }) {
  const t = useT()
  const field = useRef<HTMLInputElement>(null)
  const [text, setText] = useState('')
  const [chosenId, setChosenId] = useState('')
  const presets = useMessagePresets(category)
  // It may have gone in another window.
  const chosen = presets.find(({ id }) => id === chosenId)
  const isEmpty = text.trim() === ''
  const refusal = isEmpty ? undefined : whyPresetIsRefused(category, text, chosen?.id)

  function choose(preset?: MessagePreset) {
    setChosenId(preset?.id ?? '')
    setText(preset?.message ?? '')
    field.current!.focus()
  }
  function keep(event: SubmitEvent) {
    event.preventDefault()
    if (chosen) updateMessagePreset(category, chosen.id, text)
    else addMessagePreset(category, text)
    choose()
  }
  function remove(preset: MessagePreset) {
    removeMessagePreset(category, preset.id)
    choose()
  }

  return (
    <>
      <p className="muted">{t(`settings.messages.presetsHint${NAMES[category]}`)}</p>
      <div className="presets">
        {presets.length === 0 && <p className="muted">{t('settings.messages.presetsEmpty')}</p>}
        {presets.map((preset) => (
          <button
            key={preset.id}
            type="button"
            className="quiet"
            aria-pressed={preset === chosen}
            onClick={() => choose(preset)}
          >
            {preset.message}
          </button>
        ))}
      </div>
      <form onSubmit={keep}>
        <input
          ref={field}
          aria-label={t('settings.messages.presetMessage')}
          placeholder={t(`settings.messages.presetPlaceholder${NAMES[category]}`)}
          maxLength={MAX_MESSAGE_LENGTH}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <button type="submit" className="primary" disabled={isEmpty || refusal !== undefined}>
          {t(chosen ? 'common.save' : 'settings.messages.addPreset')}
        </button>
        {chosen && (
          <>
            <button type="button" onClick={() => remove(chosen)}>
              {t('common.delete')}
            </button>
            <button type="button" onClick={() => choose()}>
              {t('common.cancel')}
            </button>
          </>
        )}
      </form>
      <ErrorMessage>{refusal && t(refusal)}</ErrorMessage>
    </>
  )
}
