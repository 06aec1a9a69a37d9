import { latinKey } from '@brondal/shared/hotkeys/latin-key.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import { useEffect } from 'react'
import { type AppMenu, type AppMenuItem, choose } from './menu.ts'

/** A shortcut as people read it. */
export function shortcutText(shortcut: string, t: Translator['t']): string {
  const { key, isShift, isAlt } = parse(shortcut)
  if (isAlt) return shortcut
  return t(isShift ? 'menu.shortcut.ctrlShift' : 'menu.shortcut.ctrl', { key })
}

/** The shortcuts that stand in the menus act in the whole window, even while people type. */
export function useShortcuts(menus: AppMenu[]): void {
  useEffect(() => {
    function press(event: KeyboardEvent) {
      // A dialog has to be closed first.
      if (document.querySelector('dialog[open]')) return
      const item = findByShortcut(menus, event)
      if (!item) return
      event.preventDefault()
      if (!item.disabled && !event.repeat) choose(item.onClick)
    }
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [menus])
}

export function findByShortcut(menus: AppMenu[], event: KeyboardEvent): AppMenuItem | undefined {
  const items = menus.flatMap(({ groups }) => groups.flat())
  return items.find(({ shortcut }) => shortcut && isPressed(parse(shortcut), event))
}

function isPressed({ key, isCtrl, isShift, isAlt }: ReturnType<typeof parse>, event: KeyboardEvent): boolean {
  return (
    latinKey(event) === key.toLowerCase() &&
    event.ctrlKey === isCtrl &&
    event.shiftKey === isShift &&
    event.altKey === isAlt
  )
}

function parse(shortcut: string) {
  const parts = shortcut.split('+')
  return {
    key: parts.at(-1)!,
    isCtrl: parts.includes('Ctrl'),
    isShift: parts.includes('Shift'),
    isAlt: parts.includes('Alt'),
  }
}
