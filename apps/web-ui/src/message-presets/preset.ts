import { isRecord } from '../settings/kinds.ts'

export type PresetCategory = 'away' | 'kick' | 'ban'
/** A short text that people use again and again. */
export type MessagePreset = { id: string; message: string }
export type MessagePresets = Record<PresetCategory, readonly MessagePreset[]>

export const MAX_MESSAGE_LENGTH = 255
export const MAX_PRESETS = 50
const ID_PREFIX = { away: 'ap', kick: 'kp', ban: 'bp' }

export function readPresets(stored: unknown): MessagePresets | undefined {
  if (!isRecord(stored)) return undefined
  return {
    away: parsePresetList(stored.away, 'away'),
    kick: parsePresetList(stored.kick, 'kick'),
    ban: parsePresetList(stored.ban, 'ban'),
  }
}

/** As much of a list as makes sense, and as people would look through. */
export function parsePresetList(raw: unknown, category: PresetCategory): readonly MessagePreset[] {
  if (!Array.isArray(raw)) return []
  return raw
    .filter(isRecord)
    .map(({ id, message }) => ({
      id: id ? String(id) : newId(category),
      message: normalizeMessage(String(message ?? '')),
    }))
    .filter(({ message }) => message !== '')
    .slice(0, MAX_PRESETS)
}

export const normalizeMessage = (text: string): string => text.trim().slice(0, MAX_MESSAGE_LENGTH)

export const newId = (category: PresetCategory): string =>
  `${ID_PREFIX[category]}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`
