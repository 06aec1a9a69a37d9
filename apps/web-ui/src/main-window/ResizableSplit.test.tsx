// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { ResizableSplit } from './ResizableSplit.tsx'

const KEY = 'brd2.layout.treeInfoSplit'

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(100, 0, 1000, 500))
})

async function drawSplit() {
  const page = await draw(
    <ResizableSplit direction="horizontal" min={20} max={45} persistKey={KEY}>
      <p>tree</p>
      <p>info</p>
    </ResizableSplit>,
  )
  const divider = page.querySelector('[role="separator"]')!
  return { divider, size: () => Number(divider.getAttribute('aria-valuenow')) }
}

test.each([
  { stored: null, size: 28 },
  { stored: 'wide', size: 28 },
  { stored: '60', size: 45 },
  { stored: '10', size: 20 },
])('a split with the stored size $stored starts at $size per cent', async ({ stored, size }) => {
  if (stored !== null) localStorage.setItem(KEY, stored)
  expect((await drawSplit()).size()).toBe(size)
})

test('a drag moves the divider within its bounds and stores the size at its end only', async () => {
  const { divider, size } = await drawSplit()
  await fire(divider, new MouseEvent('pointerdown', { bubbles: true }))
  await fire(window, new MouseEvent('pointermove', { clientX: 450 }))
  expect(size()).toBe(35)
  expect(localStorage.getItem(KEY)).toBeNull()

  await fire(window, new MouseEvent('pointermove', { clientX: 5000 }), new MouseEvent('pointerup'))
  await fire(window, new MouseEvent('pointermove', { clientX: 400 }))
  expect(size()).toBe(45)
  expect(localStorage.getItem(KEY)).toBe('45')

  await fire(divider, new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }))
  expect(localStorage.getItem(KEY)).toBe('43')
})
