/** Does what the wheel does on its own. With Ctrl, the browser would change the size of the whole page. */
export function scrollPlainly(event: WheelEvent): void {
  event.preventDefault()
  const { deltaX, deltaY } = event
  for (let element = event.target as Element | null; element; element = element.parentElement) {
    const { scrollLeft, scrollTop } = element
    if (!/auto|scroll/.test(getComputedStyle(element).overflow)) continue
    element.scrollBy({ left: deltaX, top: deltaY, behavior: 'instant' })
    if (element.scrollLeft !== scrollLeft || element.scrollTop !== scrollTop) return
  }
}
