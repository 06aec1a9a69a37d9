import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useBorrowedFocus } from '../menus/borrowed-focus.ts'
import './menu-bar.css'
import { type FirstFocus, MenuList, startsWith, useMenuClosing } from '../menus/MenuList.tsx'
import type { AppMenu } from '../menus/menu.ts'
import { findByShortcut } from '../menus/shortcuts.ts'
import { readingKey } from '../page/reading-key.ts'

/** The menus of the window, for the mouse and for the keyboard. */
export function AppMenuBar({ menus }: { menus: AppMenu[] }) {
  const bar = useRef<HTMLDivElement>(null)
  const [open, setOpen] = useState<{ id: string; focus: FirstFocus } | null>(null)
  const { borrow, giveBack } = useBorrowedFocus()
  const triggers = () => [...bar.current!.querySelectorAll<HTMLElement>('[data-menu]')]

  function show(id: string, focus: FirstFocus) {
    borrow()
    setOpen({ id, focus })
  }
  function leave() {
    setOpen(null)
    giveBack()
  }
  useMenuClosing(open !== null, bar, leave)

  useMenuKey(
    () => {
      if (bar.current!.contains(document.activeElement)) return leave()
      borrow()
      triggers()[0]?.focus()
    },
    (event) => {
      const menu = menus.find(({ label }) => startsWith(label, event.key))
      if (!menu || findByShortcut(menus, event)) return
      event.preventDefault()
      show(menu.id, 'first')
    },
  )

  function goTo(step: number, from: string) {
    const index = menus.findIndex(({ id }) => id === from) + step
    const next = menus.at(index % menus.length)!
    if (open) show(next.id, 'first')
    else
      triggers()
        .find(({ dataset }) => dataset.menu === next.id)!
        .focus()
  }

  /** Whatever the open list has left. */
  function steer(event: KeyboardEvent) {
    const current = open?.id ?? (event.target as HTMLElement).dataset.menu!
    const key = readingKey(event)
    const letter = open ? undefined : menus.find(({ label }) => startsWith(label, event.key))
    if (key === 'ArrowRight') goTo(1, current)
    else if (key === 'ArrowLeft') goTo(-1, current)
    else if (event.key === 'ArrowDown') show(current, 'first')
    else if (event.key === 'ArrowUp') show(current, 'last')
    else if (event.key === 'Escape') leave()
    else if (letter) show(letter.id, 'first')
    else return event.key === 'Tab' && leave()
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    <div ref={bar} role="menubar" className="menu-bar" onKeyDown={steer}>
      {menus.map(({ id, label, groups }, index) => (
        <div key={id} className="menu-bar-entry">
          <button
            type="button"
            role="menuitem"
            data-menu={id}
            tabIndex={index === 0 ? 0 : -1}
            aria-haspopup="menu"
            aria-expanded={open?.id === id}
            onMouseDown={(event) => {
              // The focus stays where people were, until the menu takes it.
              event.preventDefault()
              if (open?.id === id) leave()
              else show(id, 'list')
            }}
            onPointerEnter={() => open && show(id, 'list')}
            // The mouse has done its part already.
            onClick={({ detail }) => detail === 0 && show(id, 'first')}
          >
            {label}
          </button>
          {open?.id === id && <MenuList label={label} groups={groups} focus={open.focus} onClose={leave} />}
        </div>
      ))}
    </div>
  )
}

/** Alt on its own goes to the menu bar, Alt with a letter opens a menu. With a click it means something else. */
function useMenuKey(onAlone: () => void, onLetter: (event: globalThis.KeyboardEvent) => void) {
  const pressAlone = useEffectEvent(onAlone)
  const pressLetter = useEffectEvent(onLetter)
  useEffect(() => {
    const closing = new AbortController()
    const options = { capture: true, signal: closing.signal }
    let isAlone = false
    const isBlocked = () => document.querySelector('dialog[open]') !== null

    function press(event: globalThis.KeyboardEvent) {
      const isAlt = event.altKey && !event.ctrlKey && !event.shiftKey && !event.metaKey
      isAlone = event.key === 'Alt' && isAlt
      if (isAlt && !isAlone && !isBlocked()) pressLetter(event)
    }
    function release({ key }: globalThis.KeyboardEvent) {
      if (key === 'Alt' && isAlone && !isBlocked()) pressAlone()
      isAlone = false
    }
    function forget() {
      isAlone = false
    }
    window.addEventListener('keydown', press, options)
    window.addEventListener('keyup', release, options)
    window.addEventListener('mousedown', forget, options)
    window.addEventListener('blur', forget, options)
    return () => closing.abort()
  }, [])
}
