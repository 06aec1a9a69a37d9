// @vitest-environment jsdom
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { draw, fire, type } from '../testing/draw.tsx'
import { ModalDialog } from './ModalDialog.tsx'
import { NumberInput } from './NumberInput.tsx'

const onCancel = vi.fn()
const onConfirm = vi.fn()
afterEach(() => vi.clearAllMocks())

async function open({ busy = false } = {}) {
  const page = await draw(
    <ModalDialog
      title="Kick"
      busy={busy}
      onCancel={onCancel}
      onConfirm={onConfirm}
      buttons={<button type="submit">OK</button>}
    >
      <input defaultValue="reason" />
    </ModalDialog>,
  )
  const dialog = page.querySelector('dialog')!
  return { dialog, field: dialog.querySelector('input')! }
}

test.each([
  { when: 'pressed and released on the backdrop', press: 'dialog', release: 'dialog', cancels: 1 },
  { when: 'pressed inside and released over the backdrop', press: 'field', release: 'dialog', cancels: 0 },
  { when: 'pressed on the backdrop and released inside', press: 'dialog', release: 'field', cancels: 0 },
  { when: 'clicked beside while busy', press: 'dialog', release: 'dialog', busy: true, cancels: 0 },
] as const)('a dialog $when', async ({ press, release, cancels, ...options }) => {
  const parts = await open(options)
  await fire(parts[press], new MouseEvent('pointerdown', { bubbles: true }))
  await fire(parts[release], new MouseEvent('pointerup', { bubbles: true }))
  // The browser reports a click on the element that holds both places: the dialog.
  await fire(parts.dialog, new MouseEvent('click', { bubbles: true }))
  expect(onCancel).toHaveBeenCalledTimes(cancels)
})

test('Escape cancels, and no shortcut of the window sees it', async () => {
  const shortcut = vi.fn()
  window.addEventListener('keydown', shortcut)
  const { field } = await open()
  await fire(field, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
  window.removeEventListener('keydown', shortcut)
  expect(onCancel).toHaveBeenCalledOnce()
  expect(shortcut).not.toHaveBeenCalled()
})

test('the first field has the focus, and sending the form confirms unless busy', async () => {
  const { dialog, field } = await open()
  expect(document.activeElement).toBe(field)
  dialog.querySelector('form')!.requestSubmit()
  expect(onConfirm).toHaveBeenCalledOnce()

  const { dialog: busyDialog } = await open({ busy: true })
  busyDialog.querySelector('form')!.requestSubmit()
  expect(onConfirm).toHaveBeenCalledOnce()
})

test('a number field reports numbers within its bounds, and lets people finish typing', async () => {
  const reported: number[] = []
  function Minutes() {
    const [minutes, setMinutes] = useState(30)
    return (
      <NumberInput
        value={minutes}
        min={5}
        max={120}
        onChange={(value) => {
          reported.push(value)
          setMinutes(value)
        }}
      />
    )
  }
  const field = (await draw(<Minutes />)).querySelector('input')!
  for (const text of ['', '1', '12', '250']) {
    await type(field, text)
    expect(field.value).toBe(text)
  }
  expect(reported).toEqual([5, 5, 12, 120])
  await fire(field, new FocusEvent('focusout', { bubbles: true }))
  expect(field.value).toBe('120')
})
