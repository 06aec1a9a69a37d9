// @vitest-environment jsdom
import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { pendingConfirmation, settleConfirmation } from '../dialogs/confirm.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

/**
 * Home has a password and comes first, which makes it the one shown when nothing is selected. Club
 * has none, and its nickname is the only text in which a search for 'zoë' can succeed.
 */
const home: Bookmark = { id: 'h', label: 'Home', address: 'home.example', nickname: 'Ada', password: 'key' }
const club: Bookmark = { id: 'c', label: 'Club', address: 'club.example:1234', nickname: 'Zoë' }

// What one test leaves in local storage must not reach the next.
beforeEach(() => localStorage.clear())

/**
 * Draws the dialog over the given bookmarks and returns helpers that act on it as people do.
 * `answers` maps the name of a bridge request to its reply; a request without an entry gets
 * undefined, except for the identities, which are an empty list.
 */
async function open(bookmarks: Bookmark[], answers: Record<string, (payload: never) => unknown> = {}) {
  const { invoke } = connectBridge((name, payload) =>
    name === 'identities.list' ? [] : answers[name]?.(payload as never),
  )
  resetStore({ bookmarks })
  const page = await drawDialogs()
  const openDialog = (target: true | { focusBookmarkId: string }) =>
    act(async () => useClientStore.getState().openDialog('bookmarkDialogOpen', target))
  await openDialog(true)
  // Compares the whole text, so a button is found only under the label that it has at that moment.
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
  return {
    openDialog,
    // The async `act` also waits for updates that follow the click through promises, such as the
    // answer to a save.
    click: (text: string) => act(async () => button(text).click()),
    edit: (field: string, text: string) => type(page.querySelector(`[aria-label="${field}"]`)!, text),
    // Finds the row by the start of its text, since a hint may follow the label, and takes the
    // input that the label belongs to.
    editRow: (label: string, text: string) =>
      type(
        [...page.querySelectorAll('label')].find((row) => row.textContent.startsWith(label))!
          .control as HTMLInputElement,
        text,
      ),
    // React listens at the root, so the event has to bubble to get there.
    select: (label: string) =>
      fire(
        [...page.querySelectorAll('.entry')].find(({ textContent }) => textContent.startsWith(label))!,
        new MouseEvent('click', { bubbles: true }),
      ),
    entries: () => [...page.querySelectorAll('.entry strong')].map(({ textContent }) => textContent),
    name: () => page.querySelector<HTMLInputElement>('.bookmark-form header input')?.value,
    /** What the next letter in the name replaces. */
    marked: () => {
      const { value, selectionStart, selectionEnd } = page.querySelector<HTMLInputElement>(
        '.bookmark-form header input',
      )!
      return value.slice(selectionStart!, selectionEnd!)
    },
    sent: (request: string) => invoke.mock.calls.filter(([name]) => name === request).map(([, sent]) => sent),
  }
}

test('a double click on "Save" makes one bookmark, whose new name people see', async () => {
  // The save stays open until the test resolves it, which leaves time for the second click.
  const { promise, resolve } = Promise.withResolvers<Bookmark[]>()
  const dialog = await open([home], { 'bookmarks.save': () => promise })
  await dialog.click('+ Neu')
  await dialog.edit('Name des Favoriten', ' Home ')
  await dialog.editRow('Serveradresse', 'other.example')
  await dialog.click('Speichern')
  // While the save is running, the button reads '…'. This click must not send a second request;
  // the array below matches only if it has exactly one element.
  await dialog.click('…')
  expect(dialog.sent('bookmarks.save')).toMatchObject([{ label: 'Home', address: 'other.example' }])
  // The answer holds an id that wasn't known before, and that is how the manager finds the
  // bookmark it has just made. The label in the answer wins over the one typed.
  await act(async () => resolve([home, { ...home, id: 'new', label: 'Home (1)' }]))
  expect(dialog.name()).toBe('Home (1)')
  expect(dialog.entries()).toEqual(['Home', 'Home (1)'])
})

test('only a password that people changed is sent, also when they emptied it', async () => {
  const dialog = await open([home], { 'bookmarks.save': () => [home] })
  await dialog.click('Speichern')
  await dialog.editRow('Server-Passwort', '')
  await dialog.click('Speichern')
  // The first save leaves 'key' as it was, so the request doesn't name the password at all. The
  // second turns 'key' into an empty text, so the request names it with the value undefined, which
  // stands for removing it.
  const [untouched, emptied] = dialog.sent('bookmarks.save') as object[]
  expect(untouched).not.toHaveProperty('password')
  expect(emptied).toHaveProperty('password', undefined)
})

test('an import renews the form unless people have begun to change it', async () => {
  // Read anew at each import, so the second one can bring another label.
  let label = 'Imported'
  const dialog = await open([home], {
    'app.showOpenDialog': () => '/home/ada/bookmarks.json',
    'bookmarks.importFile': () => [{ ...home, label }],
  })
  await dialog.click('Import')
  expect(dialog.name()).toBe('Imported')
  // This makes a draft. From here on the form shows the draft and no longer the bookmark, which
  // the second import replaces underneath it.
  await dialog.edit('Name des Favoriten', 'Mine')
  label = 'Imported again'
  await dialog.click('Import')
  expect(dialog.name()).toBe('Mine')
})

test('passwords go into a file only when people agree to that', async () => {
  const dialog = await open([home, club], { 'app.showSaveDialog': () => '/home/ada/bookmarks.json' })
  // Refuses first and agrees second. The check inside the loop runs before each answer, so in the
  // second round it also proves that the refusal sent nothing.
  for (const isMeant of [false, true]) {
    await dialog.click('Export')
    const { id, asked } = pendingConfirmation()!
    expect(asked.question).toContain('Passwörter')
    expect(dialog.sent('bookmarks.exportFile')).toEqual([])
    await act(async () => settleConfirmation(id, isMeant))
  }
  expect(dialog.sent('bookmarks.exportFile')).toEqual(['/home/ada/bookmarks.json'])
})

test('people find a bookmark, and come back to what they were changing', async () => {
  const dialog = await open([home, club])
  // The spaces and capitals must not matter: trimmed and in lower case this is 'zoë', Club's
  // nickname.
  await dialog.edit('Favoriten suchen…', ' ZOË ')
  expect(dialog.entries()).toEqual(['Club'])
  await dialog.select('Club')
  await dialog.edit('Name des Favoriten', 'Our club')
  await dialog.click('Schließen')
  await dialog.openDialog(true)
  expect(dialog.name()).toBe('Our club')
  // From the menu of another one.
  await dialog.click('Schließen')
  // A target with an id overrides the selection that the dialog would otherwise return to, but
  // leaves the other bookmark's draft alone.
  await dialog.openDialog({ focusBookmarkId: 'h' })
  expect(dialog.name()).toBe('Home')
  // The entry is still called 'Club', as the list shows the kept label, and the search from the
  // beginning still lets it through.
  await dialog.select('Club')
  expect(dialog.name()).toBe('Our club')
})

test('a new bookmark waits for people until they save or delete it', async () => {
  const dialog = await open([home])
  await dialog.click('+ Neu')
  // The suggested name is marked as a whole, so typing replaces it.
  expect(dialog.marked()).toBe('Neuer Favorit')
  await dialog.edit('Name des Favoriten', 'Garden')
  await dialog.click('+ Neu')
  // The second click on '+ Neu' comes back to the same draft. It only focuses the name, so nothing
  // is marked and the next letter wouldn't wipe out 'Garden'.
  expect([dialog.name(), dialog.marked()]).toEqual(['Garden', ''])
  await dialog.select('Home')
  await dialog.click('Schließen')
  await dialog.openDialog(true)
  // Home was selected last and so is shown again, while the draft keeps its entry in the list.
  expect([dialog.name(), dialog.entries()]).toEqual(['Home', ['Home', 'Garden']])
  await dialog.select('Garden')
  expect(dialog.name()).toBe('Garden')
  await dialog.click('Löschen')
  expect([dialog.name(), dialog.entries()]).toEqual(['Home', ['Home']])
  // The new bookmark existed only as a draft, so deleting it asks nothing of the bridge.
  expect(dialog.sent('bookmarks.delete')).toEqual([])
})

test('people connect with what stands in the form', async () => {
  const dialog = await open([home, club], { 'bookmarks.save': () => [home, club] })
  // Replaces the real connecting and sets the state to connected, which the manager checks before
  // it saves the draft.
  const connectBookmark = vi.fn(async () => useClientStore.setState({ connectionState: 'connected' }))
  act(() => useClientStore.setState({ connectBookmark }))
  await dialog.select('Club')
  await dialog.editRow('Server-Passwort', 'tea')
  await dialog.click('Verbinden')
  expect(connectBookmark).toHaveBeenCalledWith(expect.objectContaining({ ...club, password: 'tea' }), {
    newTab: false,
  })
  // What has let them in does so the next time.
  expect(dialog.sent('bookmarks.save')).toMatchObject([{ id: club.id, password: 'tea' }])
})
