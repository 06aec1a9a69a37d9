// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

beforeEach(() => {
  // jsdom has none.
  Element.prototype.animate = vi.fn()
  localStorage.clear()
  resetStore()
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
})
afterEach(() => vi.useRealTimers())

test('the history tells how long ago somebody whispered, and goes with the last of them', async () => {
  writeSetting('brondal.settings.whisper.historyTtlMinutes', 61)
  writeSetting(
    'brondal.whisperHistory',
    [-5, 59, 60, 3600].map((seconds) => ({
      ...{ nickname: `${seconds}`, uniqueId: `${seconds}`, serverKey: 'uid:one' },
      lastAt: Date.now() - seconds * 1000,
    })),
  )
  const page = await drawDialogs()
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  await act(async () => useClientStore.getState().openDialog('whisperHistoryOpen', true))
  const ages = () =>
    [...page.querySelectorAll('aside .dialog-body .muted')].map(({ textContent }) => textContent)
  expect(ages()).toEqual(['vor 0s', 'vor 59s', 'vor 1 Min.', 'vor 1 Std.'])
  // It comes while people are writing.
  expect(document.activeElement).toBe(field)
  await act(async () => vi.advanceTimersByTime(75_000))
  expect(ages()).toEqual(['vor 1 Min.', 'vor 2 Min.', 'vor 2 Min.'])
  await act(async () => vi.advanceTimersByTime(60 * 60_000))
  expect(page.querySelector('aside')).toBeNull()

  await act(async () => useClientStore.getState().openDialog('whisperHistoryOpen', true))
  expect(ages()).toEqual(['Noch keine eingehenden Whisper.'])
})

test('whoever aims at somebody answers them, although somebody else whispers meanwhile', async () => {
  const whispered = (nickname: string) => ({
    ...{ nickname, uniqueId: nickname, serverKey: 'uid:one' },
    lastAt: Date.now(),
  })
  const page = await drawDialogs()
  writeSetting('brondal.whisperHistory', [whispered('Ben')])
  await act(async () => useClientStore.getState().openDialog('whisperHistoryOpen', true))
  const names = () => [...page.querySelectorAll('aside bdi')].map(({ textContent }) => textContent)
  const panel = page.querySelector('aside')!
  await fire(panel, new PointerEvent('pointerover', { bubbles: true }))
  await act(async () => writeSetting('brondal.whisperHistory', ['Eve', 'Ben'].map(whispered)))
  expect(names()).toEqual(['Ben', 'Eve'])
  // Nobody has moved, so a click counts.
  expect(Element.prototype.animate).not.toHaveBeenCalled()
  await fire(panel, new PointerEvent('pointerout', { bubbles: true }))
  expect(names()).toEqual(['Eve', 'Ben'])
  expect(Element.prototype.animate).toHaveBeenCalledOnce()
})
