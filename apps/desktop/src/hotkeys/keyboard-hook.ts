import { Worker } from 'node:worker_threads'
import type { PressedKey } from '@brondal/shared/hotkeys/match.ts'
import type { KeyChange } from './key-change.ts'

/** A key by its Windows number, and the modifiers that are down by then. */
export type HookedKey = Omit<PressedKey, 'isKey'> & Pick<KeyChange, 'isDown' | 'isAlone'> & { code: number }
export type HookNews = HookedKey | { isHooked: true } | { problem: string }

/** Hears of keys and mouse buttons whatever program has the focus. Only Windows lets us. */
export function hookKeyboard(hear: (key: HookedKey) => void, failed: () => void) {
  /** One byte for each key. The thread reads it whenever it looks at the keys. */
  const wanted = new Uint8Array(new SharedArrayBuffer(256))
  const thread = new Worker(new URL('keyboard-hook-worker.ts', import.meta.url), {
    name: 'keyboard',
    workerData: wanted,
  })
  thread.unref()
  thread.on('message', (news: HookNews) => {
    if ('code' in news) hear(news)
    else if ('problem' in news) console.warn('[ppt]', news.problem)
    else console.info('[ppt] WH_KEYBOARD_LL global hook active')
  })
  thread.on('error', (error) => {
    console.error('[ppt] failed to install LL keyboard hook:', error)
    failed()
  })

  return {
    listenTo(codes: readonly number[]): void {
      for (const code of wanted.keys()) wanted[code] = Number(codes.includes(code))
    },
    /** The hook goes with its thread. */
    close: () => void thread.terminate(),
  }
}
