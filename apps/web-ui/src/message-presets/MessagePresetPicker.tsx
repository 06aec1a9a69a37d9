import { useT } from '../i18n/I18nProvider.tsx'
import { useMessagePresets } from './message-presets.ts'
import type { PresetCategory } from './preset.ts'
import './message-presets.css'

const CATEGORY_TEXTS = {
  away: 'settings.messages.presetAway',
  kick: 'settings.messages.presetKick',
  ban: 'settings.messages.presetBan',
} as const

/** Offers the texts that people have kept for this. */
export function MessagePresetPicker({
  category,
  variant = 'select',
  disabled = false,
  onPick,
}: {
  category: PresetCategory
  variant?: 'select' | 'list'
  disabled?: boolean
  onPick(message: string): void
}) {
  const t = useT()
  const presets = useMessagePresets(category)

  if (variant === 'list') {
    if (presets.length === 0) return null
    return (
      <div className="message-presets">
        {presets.map(({ id, message }) => (
          <button key={id} type="button" disabled={disabled} onClick={() => onPick(message)}>
            {t(CATEGORY_TEXTS[category])} <b>{message}</b>
          </button>
        ))}
      </div>
    )
  }
  const isEmpty = presets.length === 0
  return (
    <label className="field">
      {t('moderation.usePreset')}
      {/* It always returns to its first entry: what was picked stands in the field beside it. */}
      <select value="" disabled={disabled || isEmpty} onChange={(event) => onPick(event.target.value)}>
        <option value="">
          {t(isEmpty ? 'moderation.usePresetEmpty' : 'moderation.usePresetPlaceholder')}
        </option>
        {presets.map(({ id, message }) => (
          <option key={id}>{message}</option>
        ))}
      </select>
    </label>
  )
}
