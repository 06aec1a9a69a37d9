// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { useEscape } from './escape.ts'

test.each([
  { when: 'in a field', closes: true },
  { when: 'held down since another window closed', held: true, closes: false },
  { when: 'in a search, which it clears', type: 'search', closes: false },
  { when: 'below an open menu', menu: true, closes: false },
])('Escape $when closes the window: $closes', async ({ held, type = 'text', menu, closes }) => {
  const close = vi.fn()
  function Window() {
    useEscape(close)
    return (
      <>
        <input type={type} defaultValue="Ada" />
        {menu && <div role="menu" />}
      </>
    )
  }
  const page = await draw(<Window />)
  const press = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, repeat: held })
  await fire(page.querySelector('input')!, press)
  expect(close).toHaveBeenCalledTimes(closes ? 1 : 0)
})
