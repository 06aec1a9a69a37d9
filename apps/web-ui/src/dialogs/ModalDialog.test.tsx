// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { draw, fire, type } from '../testing/draw.tsx'
import { ConfirmDialogHost } from './ConfirmDialogHost.tsx'
import { ModalDialog } from './ModalDialog.tsx'

const onClose = vi.fn()
const onConfirm = vi.fn<() => unknown>()
const onPick = vi.fn()
beforeEach(() => vi.resetAllMocks())

async function open() {
  const page = await draw(
    <ModalDialog title="Kick" act="OK" onConfirm={onConfirm} onClose={onClose}>
      <input defaultValue="reason" />
      <button type="button" onClick={onPick}>
        Spam
      </button>
    </ModalDialog>,
  )
  const dialog = page.querySelector('dialog')!
  return {
    dialog,
    field: dialog.querySelector('input')!,
    button: (text: string) =>
      [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === text)!,
    confirm: () => act(async () => dialog.querySelector('form')!.requestSubmit()),
  }
}

const click = () => new MouseEvent('click', { bubbles: true, cancelable: true })
const press = (key: string, repeat = false) =>
  new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true })

test.each([
  { when: 'pressed and released on the backdrop', press: 'dialog', release: 'dialog', closes: 1 },
  { when: 'pressed inside and released over the backdrop', press: 'field', release: 'dialog', closes: 0 },
  { when: 'pressed on the backdrop and released inside', press: 'dialog', release: 'field', closes: 0 },
] as const)('a dialog $when', async ({ press, release, closes }) => {
  const parts = await open()
  await fire(parts[press], new MouseEvent('pointerdown', { bubbles: true }))
  await fire(parts[release], new MouseEvent('pointerup', { bubbles: true }))
  // The browser reports a click on the element that holds both places: the dialog.
  await fire(parts.dialog, click())
  expect(onClose).toHaveBeenCalledTimes(closes)
})

test('Escape closes, and no shortcut of the window sees it', async () => {
  const shortcut = vi.fn()
  window.addEventListener('keydown', shortcut)
  const { field } = await open()
  expect(document.activeElement).toBe(field)
  await fire(field, press('Escape'))
  window.removeEventListener('keydown', shortcut)
  expect(onClose).toHaveBeenCalledOnce()
  expect(onConfirm).not.toHaveBeenCalled()
  expect(shortcut).not.toHaveBeenCalled()
})

test('a click beside a dialog loses nothing that people have written, and Escape asks', async () => {
  const page = await draw(
    <>
      <ModalDialog title="Complaint" act="OK" onClose={onClose}>
        <textarea />
      </ModalDialog>
      <ConfirmDialogHost />
    </>,
  )
  const field = page.querySelector('textarea')!
  const answer = async (text: string) => {
    await fire(field, press('Escape'))
    const buttons = [...page.querySelectorAll('dialog:last-child footer button')]
    await fire(buttons.find(({ textContent }) => textContent === text)!, click())
    return onClose.mock.calls.length
  }
  await type(field, 'He shouts')
  await fire(page.querySelector('dialog')!, new MouseEvent('pointerdown', { bubbles: true }), click())
  expect(onClose).not.toHaveBeenCalled()
  expect([await answer('Abbrechen'), await answer('Verwerfen')]).toEqual([0, 1])
  await type(field, '')
  await fire(field, press('Escape'))
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('Enter that is still held from before the dialog confirms nothing', async () => {
  const { button } = await open()
  const presses = [press('Enter', true), press('Enter')]
  await fire(button('OK'), ...presses)
  expect(presses.map(({ defaultPrevented }) => defaultPrevented)).toEqual([true, false])
})

test('Enter closes what people have only read', async () => {
  const page = await draw(
    <ModalDialog title="Changelog" onClose={onClose}>
      <pre>2.0</pre>
    </ModalDialog>,
  )
  await fire(page.querySelector('pre')!, press('Enter'))
  expect(onClose).toHaveBeenCalledOnce()
})

test('a number that cannot be meant confirms nothing, and people read why', async () => {
  const page = await draw(
    <ModalDialog title="Ban" act="OK" onConfirm={onConfirm} onClose={onClose}>
      <input type="number" min={0} defaultValue={-5} />
    </ModalDialog>,
  )
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect(onConfirm).not.toHaveBeenCalled()
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Bitte gib eine gültige Zahl ein.')
})

test('until it has done what was confirmed, a dialog stays and nothing in it can be changed', async () => {
  const work = Promise.withResolvers<void>()
  onConfirm.mockReturnValue(work.promise)
  const { dialog, field, button, confirm } = await open()
  await confirm()
  await confirm()
  expect(onConfirm).toHaveBeenCalledOnce()

  const changes = [press('a'), new InputEvent('beforeinput', { bubbles: true, cancelable: true }), click()]
  await fire(field, ...changes, press('Escape'))
  expect(changes.map(({ defaultPrevented }) => defaultPrevented)).toEqual([true, true, true])
  await fire(button('Spam'), click())
  await fire(button('Abbrechen'), click())
  await fire(dialog, new MouseEvent('pointerdown', { bubbles: true }), click())
  // This is how the browser acts on a second Escape.
  dialog.close()
  await fire(dialog, new Event('close'))
  expect(dialog.open).toBe(true)
  expect([onPick, onClose].flatMap(({ mock }) => mock.calls)).toEqual([])

  await act(async () => work.resolve())
  expect(onClose).toHaveBeenCalledOnce()
})

test('what fails is told in the dialog, which stays for another try', async () => {
  onConfirm.mockRejectedValueOnce(new Error('Keine Berechtigung'))
  const { dialog, field, confirm } = await open()
  const alert = () => dialog.querySelector('[role="alert"]')?.textContent
  await confirm()
  expect(alert()).toBe('Keine Berechtigung')
  const typed = press('a')
  await fire(field, typed)
  expect(typed.defaultPrevented).toBe(false)

  onConfirm.mockReturnValueOnce(false)
  await confirm()
  expect([alert(), onClose.mock.calls]).toEqual([undefined, []])
  await confirm()
  expect(onClose).toHaveBeenCalledOnce()
})
