// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { ConfirmDialogHost } from '../dialogs/ConfirmDialogHost.tsx'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

/**
 * Ban 7 exists on both servers, for different people. A selection or question carried over by id
 * alone would hit Mallory instead of Eve.
 */
const BANS = {
  home: [
    { banId: 7, name: 'Eve', reason: 'Spam', durationSeconds: 60 },
    { banId: 8, ip: '10.0.0.1', reason: '', durationSeconds: 0 },
  ],
  other: [{ banId: 7, name: 'Mallory', reason: '', durationSeconds: 0 }],
}

beforeEach(() => resetStore({ activeConnectionId: 'home', connectionState: 'connected' }))

/**
 * Draws the dialog with a bridge that answers `connection.listBans` by connection id and leaves
 * every other call to `answer`, which may throw to refuse it.
 */
async function openBanList(answer: (name: string) => unknown = () => undefined) {
  // A copy for each test, handed out below, so that a test can change what the next reload finds
  // without spoiling `BANS` for the others.
  const bans = structuredClone(BANS)
  const { invoke } = connectBridge((name, _, connectionId) =>
    name === 'connection.listBans' ? bans[connectionId as keyof typeof BANS] : answer(name),
  )
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('banListOpen', true))
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent === text)!
  const press = (element: Element) => fire(element, new MouseEvent('click', { bubbles: true }))
  return {
    page,
    bans,
    button,
    press,
    // The second cell is the target column: the name for Eve, the address for the ban that has
    // nothing else.
    rows: () => [...page.querySelectorAll('[data-row]')].map((row) => row.children[1]!.textContent),
    select: (row: number) => press(page.querySelector(`[data-row="${row}"]`)!),
    // Drops the command's name from each call. What is left is the payload and the connection id,
    // as in `[edit, 'home']`.
    sent: (name: string) => invoke.mock.calls.filter((call) => call[0] === name).map((call) => call.slice(1)),
  }
}

test('another server in front brings its own bans, and nobody deletes there what was asked about here', async () => {
  const { rows, select, press, button, sent } = await openBanList()
  // Drawn separately, because the question is not part of the ban dialog: its text is looked for
  // here, not in the page.
  const question = await draw(<ConfirmDialogHost />)
  expect(rows()).toEqual(['Eve', '10.0.0.1'])
  await select(0)
  await press(button('Löschen'))
  expect(question.textContent).toContain('Ban #7 (Eve) wirklich löschen?')

  // The server changes while the question is still open and unanswered.
  await act(async () => useClientStore.setState({ activeConnectionId: 'other' }))
  expect(question.textContent).toBe('')
  expect(rows()).toEqual(['Mallory'])
  // Ban 7 was selected on the first server and is in this list, too. It must not count as selected
  // here.
  expect(button('Löschen').disabled).toBe(true)
  expect(sent('connection.deleteBan')).toEqual([])
})

test('a server that is still to be connected tells its bans as soon as it is', async () => {
  let isConnected = false
  const { emit } = connectBridge((name) => {
    if (name !== 'connection.listBans') return
    // Fails only until the flag below is turned, so the first reading ends in an error and a later
    // one succeeds.
    if (!isConnected) throw new Error('Nicht verbunden')
    return BANS.home
  })
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('banListOpen', true))
  expect(page.textContent).toContain('Nicht verbunden')
  isConnected = true
  // Nobody presses refresh here: the event alone has to make the list read again and clear the
  // error.
  await act(async () => emit('connection.stateChanged', { connectionId: 'home', state: 'connected' }))
  expect(page.textContent).not.toContain('Nicht verbunden')
  expect(page.textContent).toContain('Eve')
})

test('a refused edit stays open with what was typed and why, and never becomes a new ban', async () => {
  const { page, bans, select, press, button, sent } = await openBanList(() => {
    throw new Error('Keine Berechtigung')
  })
  await select(0)
  await press(button('Bearbeiten'))
  const [name] = page.querySelectorAll('input')
  // Eve's ban has neither a unique id nor an address. With a blank name no target is left, and the
  // form must refuse before anything is sent.
  await type(name!, ' ')
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Bitte Name, Unique ID oder IP angeben.')
  expect(sent('connection.editBan')).toEqual([])

  await type(name!, 'Eva')
  // The reload after the refused edit now finds no ban 7. The form has to keep the ban it was
  // opened with.
  bans.home = []
  await act(async () => page.querySelector('form')!.requestSubmit())
  const edit = { banId: 7, name: 'Eva', reason: 'Spam', durationSeconds: 60 }
  expect(sent('connection.editBan')).toEqual([[edit, 'home']])
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Keine Berechtigung')
  expect(name!.value).toBe('Eva')
  // Sent again with the ban gone from the list, it must still be an edit: the second call is
  // counted under `connection.editBan`.
  await act(async () => page.querySelector('form')!.requestSubmit())
  expect(sent('connection.editBan')).toHaveLength(2)
})
