import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import { nativeTheme } from '@brondal/shell/native-theme.ts'
import { expect, test } from 'vitest'
import { restoreColorScheme, setColorScheme, windowBackground } from './color-scheme.ts'

test('the next start opens its first window in the colours of this one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'color-scheme-'))
  app.setPath('userData', folder)
  const restored = () => {
    nativeTheme.themeSource = 'system'
    restoreColorScheme()
    return [nativeTheme.themeSource, windowBackground('#23272e')]
  }
  expect(restored()).toEqual(['dark', '#23272e'])
  await setColorScheme({ scheme: 'light' })
  expect(restored()).toEqual(['light', '#e6eaef'])
  await setColorScheme({ scheme: 'light', background: '#ffeedd' })
  expect(restored()).toEqual(['light', '#ffeedd'])
  writeFileSync(join(folder, 'settings/color-scheme.json'), '{')
  expect(restored()).toEqual(['dark', '#23272e'])
  rmSync(folder, { recursive: true })
})
