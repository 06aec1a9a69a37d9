// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { FaultBoundary } from './FaultBoundary.tsx'

test('a panel that cannot be drawn leaves the others alone, and can be tried again', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  let isBroken = true
  function Panel() {
    if (isBroken) throw new RangeError('Invalid time value')
    return <p>Chat</p>
  }
  const page = await draw(
    <>
      <p>Tree</p>
      <FaultBoundary>
        <Panel />
      </FaultBoundary>
    </>,
  )
  expect(page.textContent).toMatch(/^Tree.*Erneut versuchen$/)
  isBroken = false
  await fire(page.querySelector('button')!, new MouseEvent('click', { bubbles: true }))
  expect(page.textContent).toBe('TreeChat')
})
