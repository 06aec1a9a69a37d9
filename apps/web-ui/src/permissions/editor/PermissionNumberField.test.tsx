// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { draw, fire, type } from '../../testing/draw.tsx'
import { PermissionNumberField } from './PermissionNumberField.tsx'

const leave = new FocusEvent('focusout', { bubbles: true })
const press = (key: string) => new KeyboardEvent('keydown', { key, bubbles: true })

test.each([
  { typed: undefined, told: [] },
  { typed: '7.9', told: [7] },
  { typed: '-7.9', told: [-7] },
  { typed: ' ', told: [undefined] },
  // People were not finished, or slipped: it takes no right away.
  { typed: '-', told: [] },
  { typed: '1e', told: [] },
  { typed: '99999999999', told: [] },
  { typed: '7', key: 'Escape', told: [] },
])('a field that is left with "$typed" tells $told', async ({ typed, key, told }) => {
  const onCommit = vi.fn()
  const page = await draw(<PermissionNumberField label="Kick" value={0} isHeld={false} onCommit={onCommit} />)
  const field = page.querySelector('input')!
  if (typed !== undefined) await type(field, typed)
  if (key) await fire(field, press(key))
  await fire(field, leave)
  expect(onCommit.mock.calls.flat()).toEqual(told)
  expect(field.value).toBe('0')
})
