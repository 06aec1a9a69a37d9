import { useCallback, useSyncExternalStore } from 'react'
import { readStored, writeStored } from '../storage/stored.ts'

export type PresetCategory = 'away' | 'kick' | 'ban'
/** A short text that people use again and again. */
export type MessagePreset = { id: string; message: string }
export type MessagePresets = Record<PresetCategory, MessagePreset[]>

const PRESETS_KEY = 'brondal.client.messagePresets'
/** An earlier version had presets for being away only, and still finds them. */
const AWAY_PRESETS_KEY = 'brondal.client.awayPresets'
const CHANGE_EVENT = 'brondal:message-presets-changed'
const MAX_MESSAGE_LENGTH = 255
const MAX_PRESETS = 50
const ID_PREFIX = { away: 'ap', kick: 'kp', ban: 'bp' }

let known: { text: string; presets: MessagePresets } | undefined

/** The same record until something changes. */
export function readStore(): MessagePresets {
  const text = readStored(PRESETS_KEY) ?? ''
  if (known?.text === text) return known.presets
  const stored = parse(text) as Partial<Record<PresetCategory, unknown>> | null
  const presets = {
    away: parsePresetList(stored ? stored.away : parse(readStored(AWAY_PRESETS_KEY)), 'away'),
    kick: parsePresetList(stored?.kick, 'kick'),
    ban: parsePresetList(stored?.ban, 'ban'),
  }
  known = { text, presets }
  return presets
}

export function loadMessagePresets(category: PresetCategory): MessagePreset[] {
  return readStore()[category]
}

/** Answers what was kept: there is an end to the list. */
export function saveMessagePresets(category: PresetCategory, list: MessagePreset[]): MessagePreset[] {
  const presets = { ...readStore(), [category]: list.slice(0, MAX_PRESETS) }
  writeStored(PRESETS_KEY, JSON.stringify(presets))
  writeStored(AWAY_PRESETS_KEY, JSON.stringify(presets.away))
  window.dispatchEvent(new Event(CHANGE_EVENT))
  return presets[category]
}

export function addMessagePreset(category: PresetCategory, text: string): MessagePreset[] {
  const list = loadMessagePresets(category)
  const message = normalizeMessage(text)
  if (!message || list.some((preset) => isSame(preset.message, message))) return list
  return saveMessagePresets(category, [...list, { id: newId(category), message }])
}

export function updateMessagePreset(category: PresetCategory, id: string, text: string): MessagePreset[] {
  const list = loadMessagePresets(category)
  const message = normalizeMessage(text)
  if (!message || list.some((preset) => preset.id !== id && isSame(preset.message, message))) return list
  return saveMessagePresets(
    category,
    list.map((preset) => (preset.id === id ? { id, message } : preset)),
  )
}

export function removeMessagePreset(category: PresetCategory, id: string): MessagePreset[] {
  return saveMessagePresets(
    category,
    loadMessagePresets(category).filter((preset) => preset.id !== id),
  )
}

export function subscribeMessagePresets(listener: () => void): () => void {
  const onStorage = ({ key }: StorageEvent) => {
    if (key === PRESETS_KEY || key === null) listener()
  }
  window.addEventListener(CHANGE_EVENT, listener)
  window.addEventListener('storage', onStorage)
  return () => {
    window.removeEventListener(CHANGE_EVENT, listener)
    window.removeEventListener('storage', onStorage)
  }
}

export function useMessagePresets(category: PresetCategory): MessagePreset[] {
  const load = useCallback(() => loadMessagePresets(category), [category])
  return useSyncExternalStore(subscribeMessagePresets, load)
}

function parsePresetList(raw: unknown, category: PresetCategory): MessagePreset[] {
  if (!Array.isArray(raw)) return []
  return raw
    .filter((entry) => typeof entry === 'object' && entry !== null)
    .map(({ id, message }) => ({
      id: id ? String(id) : newId(category),
      message: normalizeMessage(String(message ?? '')),
    }))
    .filter(({ message }) => message !== '')
    .slice(0, MAX_PRESETS)
}

const normalizeMessage = (text: string) => text.trim().slice(0, MAX_MESSAGE_LENGTH)
const isSame = (message: string, other: string) => message.toLowerCase() === other.toLowerCase()

const newId = (category: PresetCategory) =>
  `${ID_PREFIX[category]}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text || 'null')
  } catch {
    return null
  }
}
