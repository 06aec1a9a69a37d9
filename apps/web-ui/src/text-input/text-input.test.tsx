// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { draw, type } from '../testing/draw.tsx'
import { requestTextInput, type TextInputRequest } from './request.ts'
import { TextInputDialogHost } from './TextInputDialog.tsx'

const writeText = vi.fn<(text: string) => Promise<void>>()
beforeEach(() => vi.stubGlobal('navigator', { clipboard: { writeText } }))
afterEach(() => vi.unstubAllGlobals())

async function ask(request: Partial<TextInputRequest> = {}) {
  const page = await draw(<TextInputDialogHost />)
  let answer!: Promise<string | null>
  await act(async () => {
    answer = requestTextInput({ title: 'Nickname', label: 'New nickname:', ...request })
  })
  return {
    page,
    answer,
    field: () => page.querySelector('input')!,
    confirm: () => act(async () => page.querySelector('form')!.requestSubmit()),
    cancel: () => act(async () => page.querySelector<HTMLButtonElement>('footer button')!.click()),
  }
}

test('the text comes back as it was typed, and only blanks are refused', async () => {
  const { page, answer, field, confirm } = await ask({ initialValue: 'Aylin' })
  await type(field(), '   ')
  await confirm()
  expect(page.querySelector<HTMLButtonElement>('[type="submit"]')!.disabled).toBe(true)
  await type(field(), ' Finn ')
  await confirm()
  expect(await answer).toBe(' Finn ')
  expect(page.querySelector('dialog')).toBeNull()
})

test('cancelled, replaced and withdrawn requests answer null', async () => {
  const first = await ask()
  const closing = new AbortController()
  const second = await ask({ signal: closing.signal })
  expect(await first.answer).toBeNull()
  await act(async () => closing.abort())
  expect(await second.answer).toBeNull()
  expect(await requestTextInput({ title: '', label: '', signal: closing.signal })).toBeNull()

  const third = await ask({ allowEmpty: true })
  await third.cancel()
  expect(await third.answer).toBeNull()
})

test('a text to be copied stays on screen until the clipboard took it', async () => {
  const { page, answer, confirm } = await ask({ readOnly: true, initialValue: 'link' })
  const labels = [...page.querySelectorAll('footer button')].map(({ textContent }) => textContent)
  expect(labels).toEqual(['Schließen', 'Kopieren'])
  document.execCommand = () => false
  writeText.mockRejectedValueOnce(new Error('denied'))
  await confirm()
  expect(page.querySelector('[role="alert"]')).not.toBeNull()
  writeText.mockResolvedValueOnce()
  await confirm()
  expect(await answer).toBe('link')
})
