import { brondalInvoke, isBrondalAvailable } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { onSetting, readSetting } from '../settings/settings.ts'
import { bootstrapUiThemeIntegration, useActiveUiTheme } from './active-theme.ts'
import { applyTalkLampVars, type Lamp } from './lamps.ts'

const TALK_GLOW = 'brondal.settings.appearance.talkGlowColor'
/** The hues are those of the pictures that themes may show in the place of our lamps. */
const LAMPS = [
  { name: '--talk-glow', key: TALK_GLOW, onHue: 199, offHue: 209 },
  {
    name: '--whisper-talk-glow',
    key: 'brondal.settings.appearance.whisperTalkGlowColor',
    onHue: 359,
    offHue: 359,
  },
  {
    name: '--commander-talk-glow',
    key: 'brondal.settings.appearance.channelCommanderTalkGlowColor',
    onHue: 56,
    offHue: 26,
  },
] as const satisfies (Lamp & { key: string })[]
const SCHEME = 'brondal.settings.appearance.theme'
const FONT_SIZE = 'brondal.settings.application.fontSize'
const CHAT_PERCENT = 'brondal.settings.chat.fontSize'

const CHAT_FONT_PX = 13
const CHAT_LINE_HEIGHT = 1.35

/** Dresses this window as people have chosen, before it draws anything and after each change in any window. */
export async function followAppearance(): Promise<void> {
  document.body.classList.toggle('own-window', !isMainWindow())
  await bootstrapUiThemeIntegration()
  // The page came in the colour of its theme, which now says so itself.
  document.documentElement.style.removeProperty('background')
  applyUiAppearancePreferences()
  useActiveUiTheme.subscribe(applyUiAppearancePreferences)
  for (const key of [...LAMPS.map(({ key }) => key), SCHEME, FONT_SIZE, CHAT_PERCENT] as const) {
    onSetting(key, applyUiAppearancePreferences)
  }
}

function applyUiAppearancePreferences(): void {
  const { dataset, style } = document.documentElement
  const theme = useActiveUiTheme.getState()
  // A theme that is made for one scheme knows better.
  const scheme = theme.colorScheme ?? readSetting(SCHEME)
  dataset.theme = scheme
  style.setProperty('color-scheme', scheme)
  for (const lamp of LAMPS) applyTalkLampVars(style, lamp, readSetting(lamp.key))

  const chatPx = Math.round((CHAT_FONT_PX * readSetting(CHAT_PERCENT)) / 100)
  style.setProperty('--font-ui-size', `${readSetting(FONT_SIZE)}px`)
  style.setProperty('--chat-font-size', `${chatPx}px`)
  style.setProperty('--chat-line-height', `${Math.round(chatPx * CHAT_LINE_HEIGHT)}px`)

  if (!isMainWindow() || !isBrondalAvailable()) return
  // New windows open in it, before they have a page.
  const background = theme.id ? backgroundOfPage() : undefined
  brondalInvoke('app.setColorScheme', { scheme, background }).catch(() => {})
  // The tray has a lamp, too.
  brondalInvoke('app.setTalkGlowColor', { color: readSetting(TALK_GLOW) }).catch(() => {})
}

/** As "#" and six digits. Undefined where a theme writes it otherwise than with red, green and blue. */
function backgroundOfPage(): string | undefined {
  const { backgroundColor } = getComputedStyle(document.documentElement)
  const channels = /^rgb\((\d+), (\d+), (\d+)\)$/.exec(backgroundColor)?.slice(1)
  return channels && `#${channels.map((channel) => Number(channel).toString(16).padStart(2, '0')).join('')}`
}
