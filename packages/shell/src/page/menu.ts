import type { ShownEntry, ShownMenu } from '../menu/shown-menu.ts'
import type { Overlay } from './overlay.ts'

type Command = Exclude<ShownEntry, { type: 'separator' }>

/** Shows a menu and answers the number of the chosen entry, or null when the menu was dismissed. */
export function draw(overlay: Overlay, { x, y, entries }: ShownMenu): Promise<number | null> {
  const openSubmenuAfterMs = 150
  const oneWordWithinMs = 700
  const slipPixels = 6

  const { layer, signal, close, element } = overlay
  const sizeOfPage = () => `${innerWidth} x ${innerHeight}`
  const openedIn = sizeOfPage()
  const isRtl = getComputedStyle(layer).direction === 'rtl'
  const [back, forth] = isRtl ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight']
  const answer = Promise.withResolvers<number | null>()
  /** Each open menu, and the row that opened it. */
  const levels: { menu: HTMLElement; owner?: HTMLElement }[] = []
  let hovering: ReturnType<typeof setTimeout> | undefined
  let typed = { text: '', at: 0 }

  signal.addEventListener('abort', () => {
    clearTimeout(hovering)
    answer.resolve(null)
  })
  window.addEventListener('shell-overlay-opens', close, { signal })
  // Pages hear of their size a frame late: the menu may have opened in it already.
  window.addEventListener('resize', () => sizeOfPage() !== openedIn && close(), { signal })
  window.addEventListener('blur', (event) => event.target === window && close(), { signal })
  layer.addEventListener('pointerdown', (event) => {
    if (event.target !== layer) return
    // Another right click goes through to the page, which can open its next menu there.
    if (event.button === 2) return close()
    event.preventDefault()
    // Gone at once for the eye, but the page would get the rest of the click.
    layer.style.opacity = '0'
    layer.addEventListener('pointerup', () => setTimeout(close))
  })
  layer.addEventListener('keydown', (event) => {
    event.preventDefault()
    pressKey(event)
  })

  const first = openMenu(entries, (size) => [
    beside({ left: x, right: x }, size.width),
    y + size.height <= innerHeight ? y : y - size.height,
  ])
  first.focus()
  return answer.promise

  function openMenu(list: ShownEntry[], place: (size: DOMRect) => [number, number], owner?: HTMLElement) {
    const commands = list.filter((entry) => entry.type !== 'separator')
    const icons = commands.some((entry) => entry.icon)
    const menu = element('div', { role: 'menu', class: 'menu scrolls', tabindex: '-1' })
    for (const entry of list) {
      menu.append(entry.type === 'separator' ? element('div', { role: 'separator' }) : row(entry, icons))
    }
    menu.addEventListener('pointerleave', () => levels.at(-1)?.menu === menu && menu.focus())
    layer.append(menu)
    levels.push({ menu, owner })
    owner?.setAttribute('aria-expanded', 'true')

    const size = menu.getBoundingClientRect()
    const [left, top] = place(size)
    menu.style.left = `${Math.max(0, Math.min(left, innerWidth - size.width))}px`
    menu.style.top = `${Math.max(0, Math.min(top, innerHeight - size.height))}px`
    return menu
  }

  function openSubmenu(owner: HTMLElement, entry: Command) {
    closeMenusAbove(owner.parentElement)
    const row = owner.getBoundingClientRect()
    const paddingAndBorder = 5
    return openMenu(entry.entries, (size) => [beside(row, size.width), row.top - paddingAndBorder], owner)
  }

  /** On the side to which people read, or on the other one where the window ends. */
  function beside({ left, right }: { left: number; right: number }, width: number): number {
    const fits = isRtl ? left >= width : right + width <= innerWidth
    return fits === isRtl ? left - width : right
  }

  function closeMenusAbove(menu: Element | null) {
    while (levels.length > 1 && levels.at(-1)?.menu !== menu) {
      const { menu: closed, owner } = levels.pop()!
      owner?.setAttribute('aria-expanded', 'false')
      closed.remove()
    }
  }

  function row(entry: Command, icons: boolean): HTMLElement {
    const { type, label, keyHint, enabled, checked } = entry
    const checkable = type === 'checkbox' || type === 'radio'
    const row = element('div', {
      class: 'menu-entry',
      tabindex: '-1',
      role: checkable ? `menuitem${type}` : 'menuitem',
      'aria-label': label,
      'aria-disabled': String(!enabled),
      ...(checkable && { 'aria-checked': String(checked) }),
      ...(type === 'submenu' && { 'aria-haspopup': 'menu', 'aria-expanded': 'false' }),
      ...(keyHint && { 'aria-keyshortcuts': keyHint }),
    })
    if (icons) {
      const icon = { class: 'menu-icon' }
      row.append(entry.icon ? element('img', { ...icon, src: entry.icon }) : element('span', icon))
    }
    row.append(element('span', { class: 'menu-label' }, label))
    const hint = keyHint || (checked && (type === 'radio' ? '•' : '✓'))
    if (hint) row.append(element('span', { class: 'menu-hint' }, hint))
    if (type === 'submenu') row.append(element('span', { class: 'menu-arrow' }))

    const choose = () => {
      if (!enabled) return
      if (type === 'submenu') return rowsOf(openSubmenu(row, entry))[0]?.focus()
      answer.resolve(entry.number)
      close()
    }
    row.addEventListener('click', choose)
    row.addEventListener('contextmenu', choose)
    // The button that opened the menu may still be down, and be released over the wanted entry.
    row.addEventListener('pointerup', ({ button, clientX, clientY }) => {
      if (button === 2 && Math.hypot(clientX - x, clientY - y) > slipPixels) choose()
    })
    row.addEventListener('pointermove', () => {
      if (row.matches(':focus')) return
      const target = enabled ? row : row.parentElement
      target?.focus()
      clearTimeout(hovering)
      // With a little patience, so that the pointer may take the short way into an open submenu.
      hovering = setTimeout(() => {
        if (row.ariaExpanded === 'true') return
        closeMenusAbove(row.parentElement)
        if (type === 'submenu' && enabled) openSubmenu(row, entry)
      }, openSubmenuAfterMs)
    })
    return row
  }

  function rowsOf(menu: Element): HTMLElement[] {
    return [...menu.querySelectorAll<HTMLElement>('[aria-disabled=false]')]
  }

  function pressKey(event: KeyboardEvent) {
    const focused = (layer.getRootNode() as ShadowRoot).activeElement as HTMLElement
    const menu = focused.closest('[role=menu]') ?? first
    const owner = levels.find((level) => level.menu === menu)?.owner
    const rows = rowsOf(menu)
    const at = rows.indexOf(focused)
    closeMenusAbove(menu)

    if (event.key === 'ArrowDown') rows[(at + 1) % rows.length]?.focus()
    else if (event.key === 'ArrowUp') rows.at(at === -1 ? -1 : at - 1)?.focus()
    else if (event.key === 'Home') rows[0]?.focus()
    else if (event.key === 'End') rows.at(-1)?.focus()
    else if (event.key === 'Enter' || event.key === ' ') rows[at]?.click()
    else if (event.key === forth && focused.ariaHasPopup) focused.click()
    else if (event.key === 'Escape' && !owner) close()
    else if ((event.key === back || event.key === 'Escape') && owner) {
      owner.focus()
      closeMenusAbove(owner.parentElement)
    } else if (event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey) {
      typeLetter(event, rows, at)
    }
  }

  function typeLetter({ key, timeStamp }: KeyboardEvent, rows: HTMLElement[], at: number) {
    const goesOn = timeStamp - typed.at < oneWordWithinMs
    typed = { text: (goesOn ? typed.text : '') + key.toLowerCase(), at: timeStamp }
    // The same letter again leads on to the next entry that begins with it.
    const repeated = [...typed.text].every((letter) => letter === typed.text[0])
    const wanted = repeated ? typed.text.slice(0, 1) : typed.text
    const start = repeated ? at + 1 : Math.max(at, 0)
    const inOrder = [...rows.slice(start), ...rows.slice(0, start)]
    inOrder.find((row) => row.ariaLabel?.toLowerCase().startsWith(wanted))?.focus()
  }
}
