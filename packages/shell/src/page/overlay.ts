// The functions of this folder run in the pages, in a world apart from the pages' own scripts. They are sent there
// as text, so each must hold all that it uses.

export type Overlay = {
  /** Covers the whole page. */
  layer: HTMLDialogElement
  /** Ends with the overlay. */
  signal: AbortSignal
  close(): void
  element(tag: string, attributes: Record<string, string>, ...children: (Node | string)[]): HTMLElement
}

/** Opens a layer above everything else in the page, out of reach for its scripts and styles. */
export function openOverlay(css: string): Overlay {
  // An open menu gives way to whatever else opens.
  window.dispatchEvent(new Event('shell-overlay-opens'))

  const host = document.createElement('div')
  const pageScheme = getComputedStyle(document.documentElement).colorScheme
  // Important, because a page may have rules for all of its elements.
  host.style.setProperty('all', 'initial', 'important')
  host.style.setProperty('color-scheme', pageScheme === 'normal' ? 'light dark' : pageScheme, 'important')
  const keys = ['keydown', 'keyup']
  const presses = [
    'pointerdown',
    'pointerup',
    'mousedown',
    'mouseup',
    'click',
    'dblclick',
    'auxclick',
    'contextmenu',
  ]
  for (const type of [...keys, ...presses]) host.addEventListener(type, (event) => event.stopPropagation())

  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  const root = host.attachShadow({ mode: 'closed' })
  root.adoptedStyleSheets = [sheet]
  const layer = document.createElement('dialog')
  layer.addEventListener('contextmenu', (event) => event.preventDefault())
  layer.addEventListener('wheel', keepPageStill, { passive: false })
  root.append(layer)
  document.documentElement.append(host)
  moveFocusQuietly(() => layer.showModal())

  const closing = new AbortController()
  return {
    layer,
    signal: closing.signal,
    close() {
      if (closing.signal.aborted) return
      closing.abort()
      moveFocusQuietly(() => {
        layer.close()
        host.blur()
        host.remove()
      })
    },
    element(tag, attributes, ...children) {
      const element = document.createElement(tag)
      for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value)
      element.append(...children)
      return element
    },
  }

  /** The page must not notice: it would end the editing of a name, or close what loses the focus. */
  function moveFocusQuietly(move: () => void) {
    const hide = (event: Event) => event.stopImmediatePropagation()
    const types = ['focus', 'blur', 'focusin', 'focusout']
    for (const type of types) window.addEventListener(type, hide, true)
    move()
    for (const type of types) window.removeEventListener(type, hide, true)
  }

  function keepPageStill(event: WheelEvent) {
    const area = (event.target as Element).closest('.scrolls')
    if (!area || area.scrollHeight <= area.clientHeight) event.preventDefault()
  }
}
