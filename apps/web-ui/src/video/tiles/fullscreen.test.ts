// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { toggleFullscreen } from './fullscreen.ts'

/** As Chromium does it: what lies outside loses the keyboard. */
async function setFullscreen(element: Element | null) {
  if (element) (document.activeElement as HTMLElement).blur()
  Object.assign(document, { fullscreenElement: element })
  document.dispatchEvent(new Event('fullscreenchange'))
}

test('after full screen, people write on where they were', async () => {
  document.body.innerHTML = '<textarea></textarea><figure></figure>'
  const [field, tile] = document.body.children as unknown as [HTMLElement, HTMLElement]
  Object.assign(tile, { requestFullscreen: () => setFullscreen(tile) })
  field.focus()
  toggleFullscreen(tile)
  await Promise.resolve()
  expect(document.activeElement).toBe(document.body)
  await setFullscreen(null)
  expect(document.activeElement).toBe(field)
})
