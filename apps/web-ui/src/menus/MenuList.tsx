import { type KeyboardEvent, type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import '@brondal/shell/page/menu.css'
import { readingKey } from '../page/reading-key.ts'
import { type AppMenuItem, choose } from './menu.ts'
import './menu-list.css'
import { shortcutText } from './shortcuts.ts'

/** Where a menu has the focus when it opens. A submenu that follows the pointer leaves it where it is. */
export type FirstFocus = 'list' | 'first' | 'last' | 'none'

/** A drop-down list. Arrows and first letters move through its entries. */
export function MenuList({
  label,
  groups,
  focus = 'list',
  onClose,
}: {
  label: string
  groups: AppMenuItem[][]
  focus?: FirstFocus
  /** Closes everything that is open, before the chosen entry acts. */
  onClose(): void
}) {
  const list = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const entries = entriesOf(list.current!)
    const targets = { list: list.current, first: entries[0], last: entries.at(-1), none: null }
    targets[focus]?.focus()
  }, [focus])

  function move(event: KeyboardEvent<HTMLDivElement>) {
    const entries = entriesOf(event.currentTarget)
    const next = findNext(entries, entries.indexOf(document.activeElement as HTMLElement), event)
    if (!next) return
    event.preventDefault()
    event.stopPropagation()
    next.focus()
  }

  return (
    <div ref={list} role="menu" className="menu" aria-label={label} tabIndex={-1} onKeyDown={move}>
      {groups.map((items) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms.
        <div key={items[0]!.id} role="group">
          {items.map((item) => (
            <MenuItemButton key={item.id} item={item} onClose={onClose} />
          ))}
        </div>
      ))}
    </div>
  )
}

function MenuItemButton({ item, onClose }: { item: AppMenuItem; onClose(): void }) {
  const t = useT()
  const { label, icon, shortcut, hotkey, disabled, checked, children: submenu } = item
  const [submenuFocus, setSubmenuFocus] = useState<FirstFocus | null>(null)
  const button = useRef<HTMLButtonElement>(null)
  const isOpen = submenuFocus !== null

  function closeSubmenu() {
    if (!isOpen) return
    button.current!.focus()
    setSubmenuFocus(null)
  }

  function steerSubmenu(event: KeyboardEvent) {
    const key = readingKey(event)
    const isInside = event.target !== button.current
    if (!isInside && key === 'ArrowRight') setSubmenuFocus('first')
    else if (isInside && ['ArrowLeft', 'Escape'].includes(key)) closeSubmenu()
    else return
    event.preventDefault()
    event.stopPropagation()
  }

  function act(action: AppMenuItem['onClick']) {
    onClose()
    choose(action)
  }

  function openContextMenu(event: MouseEvent) {
    event.preventDefault()
    event.stopPropagation()
    if (!disabled) choose(() => item.onContextMenu?.(event.clientX, event.clientY))
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the entry inside is what people use.
    <div
      className="menu-row"
      onPointerEnter={submenu && !disabled ? () => setSubmenuFocus('none') : undefined}
      onPointerLeave={closeSubmenu}
      onKeyDown={submenu && steerSubmenu}
    >
      <button
        ref={button}
        type="button"
        className="menu-entry"
        role="menuitem"
        {...(checked !== undefined && { role: 'menuitemcheckbox', 'aria-checked': checked })}
        tabIndex={-1}
        disabled={disabled}
        aria-keyshortcuts={shortcut?.replace('Ctrl', 'Control')}
        aria-haspopup={submenu && 'menu'}
        aria-expanded={submenu && isOpen}
        onPointerMove={(event) => event.currentTarget.focus()}
        onClick={() => (submenu ? setSubmenuFocus('first') : act(item.onClick))}
        onAuxClick={(event) => {
          if (event.button === 1 && !submenu) act(item.onMiddleClick)
        }}
        onContextMenu={openContextMenu}
      >
        <span className="menu-icon">{icon && <SpriteIcon id={icon} />}</span>
        <span className="menu-label">{label}</span>
        <span className="menu-hint" aria-hidden="true">
          {shortcut ? shortcutText(shortcut, t) : hotkey || (checked && '✓')}
        </span>
        {submenu && <span className="menu-arrow" />}
      </button>
      {submenu && isOpen && (
        <MenuList label={label} groups={submenu} focus={submenuFocus} onClose={onClose} />
      )}
    </div>
  )
}

/** Closes an open menu with Escape or Tab, and at a press anywhere else, in other windows as well. */
export function useMenuClosing(isOpen: boolean, element: { current: Element | null }, close: () => void) {
  useEffect(() => {
    if (!isOpen) return
    const press = ({ target }: Event) => {
      if (!element.current?.contains(target as Node)) close()
    }
    const closing = new AbortController()
    const { signal } = closing
    window.addEventListener('keydown', ({ key }) => ['Escape', 'Tab'].includes(key) && close(), { signal })
    window.addEventListener('mousedown', press, { capture: true, signal })
    window.addEventListener('blur', close, { signal })
    return () => closing.abort()
  })
}

/** Those that can be chosen, without those of submenus. */
function entriesOf(menu: HTMLElement): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]:enabled')].filter(
    (entry) => entry.closest('[role="menu"]') === menu,
  )
}

function findNext(entries: HTMLElement[], current: number, event: KeyboardEvent): HTMLElement | undefined {
  if (event.ctrlKey || event.altKey || event.metaKey) return
  if (event.key === 'ArrowDown') return entries[current + 1] ?? entries[0]
  if (event.key === 'ArrowUp') return entries.at(current > 0 ? current - 1 : -1)
  if (event.key === 'Home') return entries[0]
  if (event.key === 'End') return entries.at(-1)
  if (event.key.length > 1) return
  const following = [...entries.slice(current + 1), ...entries.slice(0, current + 1)]
  return following.find((entry) => startsWith(entry.querySelector('.menu-label')!.textContent, event.key))
}

export const startsWith = (label: string, letter: string): boolean =>
  letter.length === 1 && label.toLowerCase().startsWith(letter.toLowerCase())
