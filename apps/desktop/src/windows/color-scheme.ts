import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { BrowserWindow } from '@brondal/shell/browser-window.ts'
import { nativeTheme } from '@brondal/shell/native-theme.ts'

type ColorScheme = 'light' | 'dark'

const BACKGROUNDS = { light: '#e6eaef', dark: '#1f2329' }

/** Before Chromium starts: what people see first has the colours that they have chosen. */
export function restoreColorScheme(): void {
  nativeTheme.themeSource = readColorScheme()
}

/** What the pages find preferred, and what stands behind them until they are drawn. */
export async function setColorScheme(scheme: ColorScheme): Promise<void> {
  if (scheme === nativeTheme.themeSource) return
  nativeTheme.themeSource = scheme
  for (const window of BrowserWindow.getAllWindows()) window.setBackgroundColor(BACKGROUNDS[scheme])
  // Chromium would have to wait for it at every start.
  const { saveJson } = await import('../settings/save-json.ts')
  await saveJson(file(), { scheme })
}

/** For a window that opens now. Dark windows differ by what they show. */
export function windowBackground(dark: string): string {
  return nativeTheme.themeSource === 'light' ? BACKGROUNDS.light : dark
}

function readColorScheme(): ColorScheme {
  try {
    const { scheme } = JSON.parse(readFileSync(file(), 'utf8'))
    return scheme === 'light' ? 'light' : 'dark'
  } catch {
    return 'dark'
  }
}

const file = () => join(app.getPath('userData'), 'settings/color-scheme.json')
