// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { showLanguage } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { StatusBar } from './StatusBar.tsx'

/**
 * The 4 in the id is the client id that the ping is asked for, and the flag self is what marks the
 * own client.
 */
const own: TreeNode = { id: 'u-4', type: 'user', name: 'Ada', parentId: 'ch-1', flags: ['self'] }
/**
 * The first has only blanks and must not show, and the last has blanks around its address that
 * must be gone when it is opened.
 */
const news = [
  { id: 'brd2-news:1', text: '  ' },
  { id: 'brd2-update:2.1', text: 'Version 2.1 ist da', action: 'open-updater' },
  { id: 'brd2-news:2', text: 'Heute Wartung', action: 'open-external', url: ' https://brondal.example/n ' },
]

beforeEach(() => {
  vi.useFakeTimers()
  // With reduced motion the marquee returns before it creates a ResizeObserver, which jsdom does
  // not have.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  localStorage.clear()
  resetStore({ activeConnectionId: 'home', connectionState: 'connected', tree: [own] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('the ping is asked for every five seconds, and only while a server is connected', async () => {
  const { invoke, served } = connectBridge((name) => name.endsWith('ConnectionInfo') && { pingMs: 120 })
  served.push('connection.getClientConnectionInfo')
  const asked = () => invoke.mock.calls.filter(([name]) => name === 'connection.getClientConnectionInfo')
  const page = await draw(<StatusBar />)
  // 120 ms is below only one of the limits 50, 100 and 200, which makes 1 + 1 = 2 bars.
  expect(page.querySelector('[href="#client-ping_2"]')).not.toBeNull()
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  // One on drawing, one after 5 s and one after 10 s.
  expect(asked()).toHaveLength(3)
  expect(asked()[0]).toEqual(['connection.getClientConnectionInfo', { clientId: 4 }, 'home'])

  await act(async () => useClientStore.setState({ connectionState: 'reconnecting', tree: [] }))
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  // Still the three from before: without a connection the client id given to useOwnPing is null,
  // which ends the timer.
  expect(asked()).toHaveLength(3)
  expect(page.textContent).toBe('Verbinde erneut…')
})

test('news are shown one by one until people put them away for good', async () => {
  const { invoke, served } = connectBridge((name) => name === 'app.getStatusNews' && news)
  served.push('app.getStatusNews')
  const page = await draw(<StatusBar />)
  const click = (selector: string) =>
    fire(page.querySelector(selector)!, new MouseEvent('click', { bubbles: true }))

  expect(page.querySelector('.status-news-text')!.textContent).toContain('Version 2.1 ist da')
  await click('.status-news-text')
  expect(invoke).toHaveBeenCalledWith('app.openUpdaterWindow', undefined)
  await click('[aria-label="News ausblenden"]')
  await click('.status-news-text')
  expect(invoke).toHaveBeenCalledWith('app.openExternal', 'https://brondal.example/n')
  await click('[aria-label="News ausblenden"]')
  expect(page.querySelector('.status-news')).toBeNull()
  // A new bar shows nothing either, since the ids are kept in a setting and not in the component.
  expect((await draw(<StatusBar />)).querySelector('.status-news')).toBeNull()
})

test.each([
  { locale: 'de', lang: 'de' },
  { locale: 'pl', lang: 'en' },
] as const)('who reads "$locale" gets the news in "$lang"', async ({ locale, lang }) => {
  // The other tests look for German labels, so German has to come back even if this one fails.
  onTestFinished(() => showLanguage('de'))
  await showLanguage(locale)
  const { invoke, served } = connectBridge(() => [])
  served.push('app.getStatusNews')
  await draw(<StatusBar />)
  expect(invoke).toHaveBeenCalledWith('app.refreshStatusNews', { lang })
})

test('the ping of one server is never shown for the next, where people may have the same client id', async () => {
  // Holds the answer of each server open, so the test decides which one comes first.
  const answers = new Map<unknown, (info: object) => void>()
  const { served } = connectBridge(
    (name, _, connectionId) =>
      name.endsWith('ConnectionInfo') && new Promise((answer) => answers.set(connectionId, answer)),
  )
  served.push('connection.getClientConnectionInfo')
  const page = await draw(<StatusBar />)
  await act(async () => useClientStore.setState({ activeConnectionId: 'work' }))
  // Home answers after the switch to work. The client id is 4 in both, so only the connection id
  // tells the effects apart, and the cleared isCurrent drops the 500.
  await act(async () => answers.get('home')!({ pingMs: 500 }))
  expect(page.querySelector('[href="#client-ping_calculating"]')).not.toBeNull()
  await act(async () => answers.get('work')!({ pingMs: 20 }))
  expect(page.querySelector('[href="#client-ping_4"]')).not.toBeNull()
})
