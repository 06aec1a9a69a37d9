import type { PageNote } from '../page-messages.ts'

/** Tells the main process what happens to the window, and what its user and its page want of it. */
export function watchWindow(tell: (note: PageNote) => void) {
  const held = new Set<string>()
  /** A held key repeats itself much sooner, unless another one was pressed since. */
  const repeatsWithinMs = 500
  let repeating: ReturnType<typeof setTimeout> | undefined
  /** Keys may have gone down or up unheard. */
  let isUnsure = false

  const tellFocus = () => tell({ about: 'focus', focused: document.hasFocus() })
  addEventListener('focus', tellFocus)
  // An embedded frame takes the focus from the page, but not from the window.
  addEventListener('blur', () => setTimeout(tellFocus))
  addEventListener('resize', tellSize)
  document.addEventListener('visibilitychange', tellSize)
  document.addEventListener('visibilitychange', () => document.hidden || tell({ about: 'seen' }))
  tellFocus()
  tellSize()

  // Chromium may have spoken too early after a blur. Whoever has a key knows better.
  addEventListener('keydown', tellFocus, true)
  addEventListener('keydown', pressKey, true)
  addEventListener('keyup', releaseKey, true)
  // What people hold by then may write in another program.
  addEventListener('focus', () => {
    isUnsure = false
  })
  addEventListener('dragstart', () => clearTimeout(repeating))
  addEventListener('dragend', () => {
    isUnsure = true
    awaitRepeat()
  })
  addEventListener('mousedown', (event) => tellButton('mouseDown', event), true)
  addEventListener('mouseup', (event) => tellButton('mouseUp', event), true)
  addEventListener('contextmenu', tellContextMenu)
  addEventListener('click', catchNewWindow)
  addEventListener('auxclick', catchNewWindow)
  addEventListener('shell-close', () => tell({ about: 'close' }))
  addEventListener('shell-open', (event) => {
    tell({ about: 'newWindow', ...(event as CustomEvent<{ address: string; frameName: string }>).detail })
  })

  function tellSize() {
    const { availWidth, availHeight } = screen
    const content = { width: innerWidth, height: innerHeight }
    tell({ about: 'size', content, screen: { width: availWidth, height: availHeight } })
  }

  function pressKey(event: KeyboardEvent) {
    tellKey('keyDown', event, event.repeat && !isUnsure)
    isUnsure = false
    held.add(event.code)
    clearTimeout(repeating)
    if (event.repeat) awaitRepeat()
  }

  function releaseKey(event: KeyboardEvent) {
    held.delete(event.code)
    clearTimeout(repeating)
    tellKey('keyUp', event)
  }

  /** While people drag something or choose from a list, no page hears of their keys. */
  function awaitRepeat() {
    clearTimeout(repeating)
    if (held.size === 0) return
    repeating = setTimeout(() => {
      held.clear()
      isUnsure = true
      tell({ about: 'lostKeys' })
    }, repeatsWithinMs)
  }

  function tellKey(type: 'keyDown' | 'keyUp', event: KeyboardEvent, isAutoRepeat = false) {
    const { key, code } = event
    // The page prevents what it needs itself.
    const isNeeded = !dispatchEvent(new KeyboardEvent('shell-key', event))
    tell({ about: 'key', input: { type, key, code, isAutoRepeat, isNeeded, ...heldModifiers(event) } })
  }

  function tellButton(type: 'mouseDown' | 'mouseUp', event: MouseEvent) {
    tell({ about: 'button', input: { type, button: event.button, ...heldModifiers(event) } })
  }

  function heldModifiers({
    ctrlKey: control,
    shiftKey: shift,
    altKey: alt,
    metaKey: meta,
  }: MouseEvent | KeyboardEvent) {
    return { control, shift, alt, meta }
  }

  function tellContextMenu(event: MouseEvent) {
    if (event.defaultPrevented) return
    event.preventDefault()
    const target = event.composedPath()[0]
    const field =
      target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? target : undefined
    const isEditable = field
      ? !field.readOnly && !field.disabled && field.selectionStart !== null
      : target instanceof HTMLElement && target.isContentEditable
    const selectionText = field
      ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
      : String(getSelection())
    const isSecret = field?.type === 'password'
    const canCopy = selectionText !== '' && !isSecret
    const editFlags = {
      canCut: isEditable && canCopy,
      canCopy,
      canPaste: isEditable,
      canSelectAll: field ? field.value !== '' : true,
    }
    const { clientX: x, clientY: y } = event
    tell({
      about: 'contextMenu',
      menu: { x, y, isEditable, selectionText: isSecret ? '' : selectionText, editFlags },
    })
  }

  /** Chromium would open a browser window, if only for a moment, before it could be refused. */
  function catchNewWindow(event: MouseEvent) {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement)
    if (!link?.href || event.defaultPrevented || event.button === 2) return
    const ownWindow = !link.target || link.target === '_self' || link.target === '_top'
    if (ownWindow && event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey) return
    event.preventDefault()
    tell({ about: 'newWindow', address: link.href, frameName: link.target === '_blank' ? '' : link.target })
  }
}
