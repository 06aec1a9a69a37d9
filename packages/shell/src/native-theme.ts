import { EventEmitter } from 'node:events'
import type { Command } from './chromium/page.ts'

type ThemeSource = 'system' | 'light' | 'dark'

class NativeTheme extends EventEmitter<{ updated: [] }> {
  #source: ThemeSource = 'system'

  /** Which colour scheme the pages find preferred. */
  get themeSource(): ThemeSource {
    return this.#source
  }

  set themeSource(source: ThemeSource) {
    this.#source = source
    this.emit('updated')
  }
}

export const nativeTheme = new NativeTheme()

export function themeCommand(): Command {
  const value = nativeTheme.themeSource === 'system' ? '' : nativeTheme.themeSource
  return ['Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] }]
}
