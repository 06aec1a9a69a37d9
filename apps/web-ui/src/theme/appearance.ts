import { brondalInvoke, isBrondalAvailable } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { onSetting, readSetting } from '../settings/settings.ts'

const LAMPS = {
  '--talk-glow': 'brondal.settings.appearance.talkGlowColor',
  '--whisper-talk-glow': 'brondal.settings.appearance.whisperTalkGlowColor',
  '--commander-talk-glow': 'brondal.settings.appearance.channelCommanderTalkGlowColor',
} as const
const SCHEME = 'brondal.settings.appearance.theme'
const FONT_SIZE = 'brondal.settings.application.fontSize'
const CHAT_PERCENT = 'brondal.settings.chat.fontSize'

const CHAT_FONT_PX = 13
const CHAT_LINE_HEIGHT = 1.35

/** Dresses this window as people have chosen, before it draws anything and after each change in any window. */
export function followAppearance(): void {
  applyUiAppearancePreferences()
  for (const key of [...Object.values(LAMPS), SCHEME, FONT_SIZE, CHAT_PERCENT] as const) {
    onSetting(key, applyUiAppearancePreferences)
  }
}

export function applyUiAppearancePreferences(): void {
  const { dataset, style } = document.documentElement
  const scheme = readSetting(SCHEME)
  dataset.theme = scheme
  for (const [name, key] of Object.entries(LAMPS)) style.setProperty(name, readSetting(key))

  const chatPx = Math.round((CHAT_FONT_PX * readSetting(CHAT_PERCENT)) / 100)
  style.setProperty('--font-ui-size', `${readSetting(FONT_SIZE)}px`)
  style.setProperty('--chat-font-size', `${chatPx}px`)
  style.setProperty('--chat-line-height', `${Math.round(chatPx * CHAT_LINE_HEIGHT)}px`)

  if (!isMainWindow() || !isBrondalAvailable()) return
  // New windows open in it, before they have a page.
  brondalInvoke('app.setColorScheme', { scheme }).catch(() => {})
  // The tray has a lamp, too.
  const color = readSetting(LAMPS['--talk-glow'])
  brondalInvoke('app.setTalkGlowColor', { color }).catch(() => {})
}
