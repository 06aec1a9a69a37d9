import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { readSetting, useSetting, writeSetting } from '../settings/settings.ts'
import { MAX_PRESETS, type MessagePreset, newId, normalizeMessage, type PresetCategory } from './preset.ts'

const NONE: readonly MessagePreset[] = []

export function loadMessagePresets(category: PresetCategory): readonly MessagePreset[] {
  const presets = readSetting('brondal.client.messagePresets')[category]
  // An earlier version had presets for being away only.
  return presets ?? (category === 'away' ? readSetting('brondal.client.awayPresets') : NONE)
}

/** Answers what was kept: there is an end to the list. */
export function saveMessagePresets(
  category: PresetCategory,
  list: readonly MessagePreset[],
): readonly MessagePreset[] {
  writeSetting('brondal.client.messagePresets', {
    away: loadMessagePresets('away'),
    kick: loadMessagePresets('kick'),
    ban: loadMessagePresets('ban'),
    [category]: list,
  })
  // The earlier version still finds them.
  writeSetting('brondal.client.awayPresets', loadMessagePresets('away'))
  return loadMessagePresets(category)
}

/** What speaks against keeping a text, as a new preset or in the place of the one with this id. */
export function whyPresetIsRefused(category: PresetCategory, text: string, id?: string): TextKey | undefined {
  const list = loadMessagePresets(category)
  const message = normalizeMessage(text)
  if (list.some((preset) => preset.id !== id && isSame(preset.message, message))) return 'presets.exists'
  return id === undefined && list.length >= MAX_PRESETS ? 'presets.full' : undefined
}

export function addMessagePreset(category: PresetCategory, text: string): readonly MessagePreset[] {
  const list = loadMessagePresets(category)
  const message = normalizeMessage(text)
  if (!message || whyPresetIsRefused(category, message)) return list
  return saveMessagePresets(category, [...list, { id: newId(category), message }])
}

export function updateMessagePreset(
  category: PresetCategory,
  id: string,
  text: string,
): readonly MessagePreset[] {
  const list = loadMessagePresets(category)
  const message = normalizeMessage(text)
  if (!message || whyPresetIsRefused(category, message, id)) return list
  return saveMessagePresets(
    category,
    list.map((preset) => (preset.id === id ? { id, message } : preset)),
  )
}

export function removeMessagePreset(category: PresetCategory, id: string): readonly MessagePreset[] {
  return saveMessagePresets(
    category,
    loadMessagePresets(category).filter((preset) => preset.id !== id),
  )
}

/** Also follows changes in other windows. */
export function useMessagePresets(category: PresetCategory): readonly MessagePreset[] {
  useSetting('brondal.client.messagePresets')
  return loadMessagePresets(category)
}

const isSame = (message: string, other: string) => message.toLowerCase() === other.toLowerCase()
