// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { parseSettingsPage, type SettingsPage, type SettingsPageId } from './pages.ts'
import { SettingsWindow } from './SettingsWindow.tsx'

/**
 * The ids are what the test is about. The remaining fields are there for the type, with a view
 * that draws nothing.
 */
const pages = (['application', 'chat', 'keymap', 'microphone'] satisfies SettingsPageId[]).map(
  (id): SettingsPage => ({ id, section: 'general', icon: '', View: () => null }),
)

// Besides plain names this tries an absent one, one with spaces around it, the former names
// "audio" and "profiles", and "toString", which every object inherits and which must count as
// unknown.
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
  connectBridge()
  // The view is part of the page here, so the window can be drawn directly with nothing to load
  // beforehand.
  const page = await draw(<SettingsWindow />)
  const heading = (of: HTMLElement) => of.querySelector('h1')!.textContent
  const offered = () => [...page.querySelectorAll<HTMLElement>('nav button')]
  const search = page.querySelector<HTMLInputElement>('[type="search"]')!

  // It stands in the description only.
  await type(search, ' ALLGEMEINE optionen ')
  // One page is left although the query has spaces around it and other capitals than the text.
  expect(offered().map(({ textContent }) => textContent)).toEqual(['Anwendung'])
  await type(search, 'xyz')
  // The navigation has no button text left, so the message is all it contains.
  expect(page.querySelector('nav')!.textContent).toBe('Keine Treffer')
  // Blank text lifts the filter, so the last button of the full list can be clicked.
  await type(search, ' ')
  await fire(offered().at(-1)!, new MouseEvent('click', { bubbles: true }))
  // The second window gets nothing from the first but the stored setting, so equal headings show
  // that the click was remembered.
  expect(heading(await draw(<SettingsWindow />))).toBe(heading(page))
})
