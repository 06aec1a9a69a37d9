/**
 * A click into a frame takes the keyboard along: what people press then, nobody hears, and they talk to nobody without a
 * sign. It goes back to where it was. Whoever comes by the Tab key keeps it.
 */
export function keepKeyboard(frame: HTMLIFrameElement): () => void {
  const { ownerDocument } = frame
  const view = ownerDocument.defaultView!
  const closing = new AbortController()
  const { signal } = closing
  let before: HTMLElement | null = null

  ownerDocument.addEventListener('focusout', ({ target }) => (before = target as HTMLElement), { signal })
  view.addEventListener(
    'blur',
    () =>
      // By now, it only is on its way.
      setTimeout(() => {
        // Pop-outs have no doctype, and there a mere :hover means links alone.
        if (ownerDocument.activeElement !== frame || !frame.matches('iframe:hover')) return
        frame.blur()
        view.focus()
        if (before?.isConnected) before.focus({ preventScroll: true })
      }),
    { signal },
  )
  return () => closing.abort()
}
