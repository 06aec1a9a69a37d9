import { BrowserWindow, nativeTheme } from '@brondal/shell/index.ts'

const BACKGROUNDS = { light: '#e6eaef', dark: '#1f2329' }

/** What the pages find preferred, and what stands behind them until they are drawn. */
export function setColorScheme(scheme: 'light' | 'dark'): void {
  nativeTheme.themeSource = scheme
  for (const window of BrowserWindow.getAllWindows()) window.setBackgroundColor(BACKGROUNDS[scheme])
}

/** For a window that opens now. Dark windows differ by what they show. */
export function windowBackground(dark: string): string {
  return nativeTheme.themeSource === 'light' ? BACKGROUNDS.light : dark
}
