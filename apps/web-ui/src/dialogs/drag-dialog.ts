/** Moves a dialog with the pointer that was pressed on its title, until it is released. */
export function dragDialog(press: PointerEvent, dialog: HTMLElement): void {
  if ((press.target as Element).closest('button')) return
  const [left = 0, top = 0] = (dialog.style.translate || '0 0').split(' ').map(Number.parseFloat)
  const drag = new AbortController()
  const { signal } = drag
  window.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      // The point that was pressed stays in the window, and with it the title.
      const x = Math.min(window.innerWidth, Math.max(0, clientX)) - press.clientX
      const y = Math.min(window.innerHeight, Math.max(0, clientY)) - press.clientY
      dialog.style.translate = `${left + x}px ${top + y}px`
    },
    { signal },
  )
  for (const end of ['pointerup', 'pointercancel']) {
    window.addEventListener(end, () => drag.abort(), { signal })
  }
}
