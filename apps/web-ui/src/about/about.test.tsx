// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { formatBuildStamp } from './build-stamp.ts'
import { about } from './subject.ts'

beforeEach(() => {
  localStorage.clear()
  resetStore()
})

const state = () => useClientStore.getState()
/** What the main window does with each start. */
const start = () => act(async () => about.started!(useClientStore.setState, state, Promise.resolve()))

test('the announcement comes at the second start, and no more once it was closed', async () => {
  const page = await drawDialogs()
  await start()
  expect(state().announcementOpen).toBeNull()
  localStorage.setItem('brondal.settings.setup.completed', '1')
  await start()
  await fire(page.querySelector('button')!, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(page.textContent).toBe('')
  await start()
  expect(state().announcementOpen).toBeNull()
})

test('without an answer, people read at least the version', async () => {
  connectBridge((name) => {
    if (name === 'app.getVersion') return ' 2.0.0 '
    throw new Error(name)
  })
  const page = await drawDialogs()
  await act(async () => state().openDialog('aboutOpen', true))
  expect([...page.querySelectorAll('li')].map(({ textContent }) => textContent)).toEqual([
    'Version: 2.0.0',
    'Brondal Shell: ?',
  ])
})

test('people read what others have made of it, each with its license', async () => {
  const licenses = [{ name: 'Node.js', version: '24', license: 'MIT', text: 'Free of charge.' }]
  vi.stubGlobal('fetch', async () => Response.json(licenses))
  onTestFinished(() => void vi.unstubAllGlobals())
  const page = await drawDialogs()
  await act(async () => state().openDialog('aboutOpen', true))
  await fire(page.querySelectorAll('[role=tab]')[1]!, new MouseEvent('click', { bubbles: true }))
  await vi.waitFor(
    () => expect(page.querySelector('details')!.textContent).toBe('Node.js 24 · MITFree of charge.'),
    5000,
  )
})

test('the changelog follows the language, whichever answer comes first', async () => {
  const answers: ((text: string) => void)[] = []
  const { emit } = connectBridge(() => new Promise((answer) => answers.push(answer)))
  const page = await drawDialogs()
  await act(async () => state().openDialog('changelogOpen', true))
  const shown = () => page.querySelector('pre')!.textContent
  expect(shown()).toBe('Lade Changelog…')
  await act(async () => emit('app.languageChanged', { language: 'en' }))
  await act(async () => answers[1]!('english'))
  await act(async () => answers[0]!('deutsch'))
  expect(shown()).toBe('english')
})

test.each([
  { locale: 'en-US', shown: '12/25/2026, 00:05:06' },
  { locale: 'de-DE', shown: '25.12.2026, 00:05:06' },
])('people who read $locale see the build time as $shown', ({ locale, shown }) => {
  expect(formatBuildStamp(new Date(2026, 11, 25, 0, 5, 6).getTime(), locale)).toBe(shown)
  expect([0, undefined, 1e17].map((time) => formatBuildStamp(time, locale))).toEqual(['', '', ''])
})
