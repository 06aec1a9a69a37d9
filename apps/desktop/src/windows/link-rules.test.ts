import { EventEmitter } from 'node:events'
import { shell, type WebContents } from '@brondal/shell/index.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { attachLinkRules } from './link-rules.ts'
import { openUrlPreview } from './web-pages.ts'

vi.mock('./web-pages.ts')

afterEach(() => vi.restoreAllMocks())

test.each([
  { url: 'brd-app://desktop/index.html#settings', stays: true },
  { url: 'brd-app://elsewhere/index.html' },
  { url: 'brd-app://desktop.example.org/' },
  { url: 'https://example.org/a?b=c', isShown: true },
  { url: 'MAILTO:ada@example.org', leaves: true },
  { url: 'file:///etc/passwd' },
  { url: 'ftp://example.org/' },
  { url: 'about:blank' },
])('a page that wants to go to $url', ({ url, stays = false, leaves = false, isShown = false }) => {
  const opened = vi.spyOn(shell, 'openExternal').mockResolvedValue()
  const shown = vi.mocked(openUrlPreview).mockReset()
  const setWindowOpenHandler = vi.fn()
  const page = Object.assign(new EventEmitter(), { setWindowOpenHandler }) as unknown as WebContents
  attachLinkRules(page)

  const event = { defaultPrevented: false, preventDefault: vi.fn() }
  page.emit('will-navigate', event, url)
  expect(event.preventDefault).toHaveBeenCalledTimes(stays ? 0 : 1)
  expect([opened.mock.calls, shown.mock.calls]).toEqual([leaves ? [[url]] : [], isShown ? [[url]] : []])

  // A window of its own it never gets.
  const [[openWindow]] = setWindowOpenHandler.mock.calls as never as [[(request: object) => object]]
  expect(openWindow({ url, frameName: '' })).toEqual({ action: 'deny' })
  expect([opened.mock.calls.length, shown.mock.calls.length]).toEqual([leaves ? 2 : 0, isShown ? 2 : 0])
})
