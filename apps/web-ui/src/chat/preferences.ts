import { useEffect, useState } from 'react'
import { readStored, writeStored } from '../storage/stored.ts'

/** Raised in a window whose settings changed. The other windows see the change of their storage. */
export const UI_APPEARANCE_EVENT = 'brondal-ui-appearance-changed'

export type ChatDisplayPreferences = {
  /** Text emoticons are drawn as emoji. */
  showEmoticons: boolean
  /** Every second line has a ground of its own. */
  showLineMarkers: boolean
}

const CHAT_PREF_KEY = 'brd2.chat.display'
const DEFAULT_CHAT_PREFS: ChatDisplayPreferences = { showEmoticons: true, showLineMarkers: false }

export function loadChatPrefs(): ChatDisplayPreferences {
  try {
    return { ...DEFAULT_CHAT_PREFS, ...JSON.parse(readStored(CHAT_PREF_KEY) || '{}') }
  } catch {
    return { ...DEFAULT_CHAT_PREFS }
  }
}

export function saveChatPrefs(prefs: ChatDisplayPreferences): void {
  writeStored(CHAT_PREF_KEY, JSON.stringify(prefs))
}

export function loadChatFormatSetting(key: string, fallback: boolean): boolean {
  const stored = readStored(`brondal.settings.chat.${key}`)
  return stored === null ? fallback : stored === 'true'
}

export type ChatFormat = ReturnType<typeof loadChatFormat>

/** How lines are written and drawn, as the settings window has it. */
export function loadChatFormat() {
  return {
    markdown: loadChatFormatSetting('markdown', true),
    bbcode: loadChatFormatSetting('bbcode', false),
    detectUrl: loadChatFormatSetting('detectUrl', true),
    coloredEmoji: loadChatFormatSetting('coloredEmoji', true),
    relativeTimes:
      loadChatFormatSetting('colloquialTimestamp', true) && !loadChatFormatSetting('fixedTimestamp', false),
  }
}

/** The settings as they are now, also after a change in another window. */
export function useChatFormat(): ChatFormat {
  const [format, setFormat] = useState(loadChatFormat)
  useEffect(() => {
    const closing = new AbortController()
    const readAgain = () =>
      setFormat((known) => {
        const format = loadChatFormat()
        // Most changes are of other settings: then no line is drawn again.
        return JSON.stringify(format) === JSON.stringify(known) ? known : format
      })
    for (const event of [UI_APPEARANCE_EVENT, 'storage'])
      window.addEventListener(event, readAgain, { signal: closing.signal })
    return () => closing.abort()
  }, [])
  return format
}
