import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { BrowserWindow } from '@brondal/shell/browser-window.ts'
import { nativeTheme } from '@brondal/shell/native-theme.ts'

type Look = { scheme: 'light' | 'dark'; background?: string }

const BACKGROUNDS = { light: '#e6eaef', dark: '#1f2329' }

/** Of a theme. The built-in look has none of its own. */
let themeBackground: string | undefined

/** Before Chromium starts: what people see first has the colours that they have chosen. */
export function restoreColorScheme(): void {
  const { scheme, background } = readLook()
  nativeTheme.themeSource = scheme
  themeBackground = background
}

/** What the pages find preferred, and what stands behind them until they are drawn. */
export async function setColorScheme({ scheme, background }: Look): Promise<void> {
  if (scheme === nativeTheme.themeSource && background === themeBackground) return
  nativeTheme.themeSource = scheme
  themeBackground = background
  for (const window of BrowserWindow.getAllWindows()) {
    window.setBackgroundColor(background ?? BACKGROUNDS[scheme])
  }
  // Chromium would have to wait for it at every start.
  const { saveJson } = await import('../settings/save-json.ts')
  await saveJson(file(), { scheme, background })
}

/** For a window that opens now. Dark windows differ by what they show. */
export function windowBackground(dark: string): string {
  return themeBackground ?? (nativeTheme.themeSource === 'light' ? BACKGROUNDS.light : dark)
}

/** A page comes in this colour, too: it wears its theme only when its scripts run. */
export const inThemeBackground = (page: string): string =>
  themeBackground ? page.replace('<html', `<html style="background: ${themeBackground}"`) : page

function readLook(): Look {
  try {
    const { scheme, background } = JSON.parse(readFileSync(file(), 'utf8'))
    return {
      scheme: scheme === 'light' ? 'light' : 'dark',
      background: /^#[\da-f]{6}$/i.test(background) ? background : undefined,
    }
  } catch {
    return { scheme: 'dark' }
  }
}

const file = () => join(app.getPath('userData'), 'settings/color-scheme.json')
