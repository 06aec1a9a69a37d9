import { EventEmitter } from 'node:events'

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
