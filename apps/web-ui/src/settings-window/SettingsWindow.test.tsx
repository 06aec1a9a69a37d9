// @vitest-environment jsdom
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import type { SettingsPageId } from '../store/subject.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { type NamedPage, parseSettingsPage } from './pages.ts'
import { loadSettingsWindow } from './SettingsWindow.tsx'

/**
 * The search by name looks at nothing but the id, so the other fields are mere filling to satisfy
 * the type.
 */
const pages = (['application', 'chat', 'keymap', 'microphone'] satisfies SettingsPageId[]).map(
  (id): NamedPage => ({ id, section: 'general', place: 1, icon: '', load: async () => () => null }),
)

// The rows cover an absent name, one with spaces around it, two former names and two unknown ones.
// "toString" is there because every plain object inherits it, so it must not pass for a former
// name.
test.each([
  { asked: null, last: 'chat', shown: 'chat' },
  { asked: ' keymap ', last: 'chat', shown: 'keymap' },
  { asked: 'audio', last: 'chat', shown: 'microphone' },
  { asked: 'profiles', last: 'chat', shown: 'application' },
  { asked: 'sounds', last: 'chat', shown: 'chat' },
  { asked: 'toString', last: 'profiles', shown: 'application' },
])('asked for "$asked" after "$last", the settings show "$shown"', ({ asked, last, shown }) => {
  expect(parseSettingsPage(asked, last, pages).id).toBe(shown)
})

test('people search for a page, and are back on the last one next time', async () => {
  // Requests with "list" in their name get an empty array, and others get undefined.
  connectBridge((name) => (/list/i.test(name) ? [] : undefined))
  // Each opening picks its page anew from the address and the stored setting, as a new window
  // would.
  async function open() {
    const SettingsWindow = await loadSettingsWindow()
    return draw(<SettingsWindow />)
  }
  const page = await open()
  const heading = (of: HTMLElement) => of.querySelector('h1')!.textContent
  const offered = () => [...page.querySelectorAll<HTMLElement>('nav button')]
  const search = page.querySelector<HTMLInputElement>('[type="search"]')!

  // It stands in the description only.
  await type(search, ' ALLGEMEINE optionen ')
  // The query has spaces and odd capitals, so this also shows that both are ignored.
  expect(offered().map(({ textContent }) => textContent)).toEqual(['Anwendung'])
  await type(search, 'xyz')
  expect(page.querySelector('nav')!.textContent).toBe('Keine Treffer')
  // A blank query brings all pages back, so that the last button is not the page already shown.
  await type(search, ' ')
  const before = heading(page)
  await fire(offered().at(-1)!, new MouseEvent('click', { bubbles: true }))
  // A page is shown after its code has loaded, so the heading is not read before pending imports
  // are through.
  await act(() => vi.dynamicImportSettled())
  // Without this the next check would also hold if the click had done nothing.
  expect(heading(page)).not.toBe(before)
  expect(heading(await open())).toBe(heading(page))
})
