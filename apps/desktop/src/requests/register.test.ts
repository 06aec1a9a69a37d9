/*
 * Runs the request handlers in a real Chromium, against voice servers that the tests start
 * themselves. A question enters the page as an event, goes through its bridge to the registered
 * handler, and comes back as JSON in a second event. The registry, the application and the main
 * window are shared, so a test has to close its dialogs and connections before the next one
 * begins.
 */
import { once } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { endChromium } from '@brondal/shell/chromium/running.ts'
import { app, type BrowserWindow, protocol } from '@brondal/shell/index.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { viewPreferencesOf } from '../main-window/view-preferences.ts'
import { HANDLERS } from '../subjects.ts'
import type { Dialog } from '../windows/dialog.ts'
import { openDialog, openWindowOf } from '../windows/dialogs.ts'
import { attachDefaultEditContextMenu } from '../windows/edit-menu.ts'
import { openPageWindow } from '../windows/page-window.ts'
import { registerIpc } from './register.ts'

/** A page that asks what the test wants to know, about the server tab that its address names. */
const PAGE = `<body><input value="Ada"><script>
  const shownTab = () => new URLSearchParams(location.hash.split('?')[1]).get('connectionId') ?? undefined
  const ask = (name, payload) =>
    brondal.invoke(name, payload, shownTab()).catch((error) => 'refused: ' + error.message)
  addEventListener('ask', async ({ detail }) => {
    const answer = JSON.stringify(await ask(...JSON.parse(detail)) ?? null)
    dispatchEvent(new CustomEvent('answer', { detail: answer }))
  })
  addEventListener('speak', () => brondal.send('voice.sendFrame', { data: Uint8Array.of(1, 2) }))
  brondal.on('app.channelTreePopoutChanged', ({ open }) => { document.title += open ? ' opened' : ' closed' })
</script>`

const registry = openTestRegistry()
const { application } = registry
let main: BrowserWindow
// The main window is handed out by a function because it does not exist yet: beforeAll opens it
// later.
Object.assign(application, { windows: { main: () => main, followMain() {} } })
const viewPreferences = viewPreferencesOf(application)
let served: string[]
const hearFrame = vi.fn()

beforeAll(async () => {
  app.commandLine.appendSwitch('headless')
  app.setPath('userData', registry.settingsFolder)
  app.on('window-all-closed', () => {})
  // Every address gets the same page, whatever view a window asks for, so dialogs can be
  // questioned just like the main window.
  protocol.handle('brd-app', () => new Response(PAGE, { headers: { 'content-type': 'text/html' } }))
  // Left out on purpose, so that one name of the message table has no handler and its refusal can
  // be tested.
  const { 'updater.refresh': _, ...others } = HANDLERS
  // The spy stands in for the handler of voice frames. Handlers are registered before the first
  // window opens, so no page can ask too early.
  served = registerIpc({ ...others, 'voice.sendFrame': hearFrame }, application)
  await app.whenReady()
  main = openPageWindow('', {})
  await isReady(main)
})
// Refusals are logged as warnings, and these tests cause many. Vitest would run a function
// returned from this hook as a clean-up, and a spy is a function, so void drops it.
beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue())
afterAll(async () => {
  await endChromium()
  await registry.close()
})

/**
 * Call this before the event comes, right after opening the window. A listener added later would
 * wait for another one.
 */
const isReady = (window: BrowserWindow) =>
  new Promise<void>((resolve) => void window.once('ready-to-show', resolve))

/** What the page of a window gets for a request. */
function ask(window: BrowserWindow, ...request: [name: string, payload?: unknown]): Promise<unknown> {
  // Stringified twice: the inner text is what the page parses, and the outer pass makes it a
  // string literal within the evaluated script. The request ["a"] becomes "[\"a\"]".
  const detail = JSON.stringify(JSON.stringify(request))
  // The listener is added before the question is sent, so the answer can't be missed. Answers
  // carry no number, so a page can have only one question open at a time.
  return window.webContents.evaluate(`new Promise((resolve) => {
    addEventListener('answer', ({ detail }) => resolve(JSON.parse(detail)), { once: true })
    dispatchEvent(new CustomEvent('ask', { detail: ${detail} }))
  })`)
}

// No server is connected in any of these cases. The kick is still refused for its payload and not
// for the missing connection, which shows that the payload is checked first.
test.each<{ request: [name: string, payload?: unknown]; answer: string }>([
  { request: ['connection.getState'], answer: 'disconnected' },
  {
    request: ['connection.joinChannel', { channelId: '7' }],
    answer: 'refused: Nicht mit einem Server verbunden',
  },
  {
    request: ['connection.kickClient', { clientId: 'Ada', reasonId: 7 }],
    answer:
      'refused: Invalid input: expected number, received string (clientId); Invalid option: expected one of 4|5 (reasonId)',
  },
  {
    request: ['updater.refresh'],
    answer: 'refused: The request "updater.refresh" is not served yet.',
  },
])('$request.0 is answered with: $answer', async ({ request, answer }) => {
  expect(await ask(main, ...request)).toBe(answer)
  // The list from registerIpc has to agree with the answers: it names the first three requests,
  // but not the one without a handler.
  expect(served.includes(request[0])).toBe(!answer.includes('not served'))
})

test('the main process hears what a page only tells', async () => {
  await main.webContents.evaluate(`void dispatchEvent(new Event('speak'))`)
  // Nothing comes back for a message that is only sent, so the test looks until the spy has been
  // called. The page sends data alone; the codec has been filled in by the time the handler gets
  // the frame.
  await soon(() =>
    expect(hearFrame.mock.calls.map(([frame]) => frame)).toEqual([{ codec: 4, data: Uint8Array.of(1, 2) }]),
  )
})

const groupDialog: Dialog<{ name: string }> = {
  size: [400, 300],
  minimum: [200, 100],
  background: '#28282e',
  title: ({ name }) => name,
  view: 'permission-group-rename',
  // These end up in the query of the page's address, where the next test reads them back.
  parameters: ({ name }) => ({ name }),
  isBoundToTab: true,
}

test('a dialog asks about its own server, and about the next one as soon as it shows that', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const servers = await Promise.all(['One', 'Two'].map((name) => startVoiceServer({ name })))
  const one = await registry.enter(servers[0]!)
  const two = await registry.enter(servers[1]!, { newTab: true })
  // Unencoded, the characters &, # and ? would cut the query apart, so this name shows that
  // parameters are encoded.
  const group = { name: 'A&B #1?' }
  const dialog = await openDialog(groupDialog, group, application.windows, { connectionId: one })
  await isReady(dialog)
  expect(await ask(dialog, 'connection.getServerInfo')).toMatchObject({ name: 'One' })
  // The main page names no tab in its address, so it gets null even with two servers connected.
  expect(await ask(main, 'connection.getServerInfo')).toBeNull()

  // Opening the same dialog for another tab keeps the window and its web contents. Only the
  // address changes, and the page reads its tab from there for each question.
  const { webContents } = await openDialog(groupDialog, group, application.windows, { connectionId: two })
  expect(webContents).toBe(dialog.webContents)
  expect(await ask(dialog, 'connection.getServerInfo')).toMatchObject({ name: 'Two' })
  const query = String(await webContents.evaluate(`location.hash.split('?')[1]`))
  expect(Object.fromEntries(new URLSearchParams(query))).toEqual({ ...group, connectionId: two })

  dialog.close()
  // Waits until the window is forgotten, so that the next test gets a new one from the same
  // dialog.
  await soon(() => expect(openWindowOf(groupDialog)).toBeUndefined())
  await registry.connections.disconnectAll()
  await Promise.all(servers.map((server) => server.close()))
})

test('a dialog acts on no other server that its tab has gone on to, until it is opened for that', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const servers = await Promise.all(['One', 'Two'].map((name) => startVoiceServer({ name })))
  const connectionId = await registry.enter(servers[0]!)
  const open = () => {
    // Read anew for each opening, so the second one carries the id of the server that the tab has
    // reached by then.
    const serverId = registry.connections.trySession(connectionId)!.model.serverInfo!.uniqueId
    return openDialog(groupDialog, { name: 'Group' }, application.windows, { connectionId, serverId })
  }
  const dialog = await open()
  await isReady(dialog)
  const select = () => ask(dialog, 'connection.selectNode', 'server-root')
  expect(await select()).toBe('server-root')
  // The tab keeps its connection id but is now on the second server. The dialog was opened for the
  // first, so the same request is refused.
  await registry.enter(servers[1]!)
  expect(await select()).toBe('refused: Die Verbindung dieses Fensters ist nicht mehr verfügbar')

  // Listening starts before the dialog is opened again, as the page may load during that call.
  // Asking before the new document is ready could lose the question.
  const begunAnew = once(dialog.webContents, 'dom-ready')
  await open()
  await begunAnew
  expect(await select()).toBe('server-root')
  dialog.close()
  await registry.connections.disconnectAll()
  await Promise.all(servers.map((server) => server.close()))
})

test('a dialog stands above whichever window has asked for it last', async () => {
  const above: Dialog<{ name: string }> = { ...groupDialog, closesWithAsker: true }
  const open = (asker: BrowserWindow) =>
    openDialog(above, { name: 'Group' }, application.windows, undefined, asker)
  const other = openPageWindow('', {})
  await isReady(other)
  const first = await open(main)
  expect(await open(main)).toBe(first)
  const second = await open(other)
  // The same asker gets the same window back. Another asker has the old window destroyed and a new
  // one opened above itself.
  expect([first.isDestroyed(), second.getParentWindow()]).toEqual([true, other])
  // Only the asker is closed here. The wait ends only if the dialog closes along with it;
  // otherwise the test runs out of time.
  const closed = once(second, 'closed')
  other.close()
  await closed
})

test('the channel tree has one window of its own, and the main window knows', async () => {
  await ask(main, 'app.openChannelTreeWindow')
  // Asked twice, to show that a second request opens no second window.
  await ask(main, 'app.openChannelTreeWindow')
  expect(await ask(main, 'app.getChannelTreePopout')).toEqual({ open: true })
  expect(viewPreferences.get().channelTreePoppedOut).toBe(true)
  await ask(main, 'app.closeChannelTreeWindow')
  const title = () => main.webContents.evaluate('document.title')
  // The page adds a word to its title for each event. A second opening that was announced would
  // give "opened opened closed".
  await soon(async () => expect(await title()).toBe('opened closed'))
  expect(viewPreferences.get().channelTreePoppedOut).toBe(false)
})

/**
 * The menu is a div directly below html, beside the body, so nothing in the page's own body
 * matches.
 */
const isMenuOpen = () => main.webContents.evaluate(`document.querySelector('html > div') !== null`)

/**
 * Waits for the menu first, as keys pressed earlier would go to the page beneath it.
 */
async function pressInMenu(...keys: ('ArrowDown' | 'ArrowUp' | 'Enter' | 'Escape')[]) {
  await soon(async () => expect(await isMenuOpen()).toBe(true))
  for (const key of keys) {
    await main.webContents.page.command('Input.dispatchKeyEvent', { type: 'keyDown', key })
    await main.webContents.page.command('Input.dispatchKeyEvent', { type: 'keyUp', key })
  }
}

test('a context menu answers what people choose', async () => {
  const items = [
    { id: 'poke', label: 'Poke' },
    { id: 'kick', label: 'Kick' },
  ]
  const choice = ask(main, 'contextMenu.show', { x: 10.4, y: 10, items })
  // Nothing is marked at first: one press down reaches "Poke", the second "Kick", and Enter takes
  // it.
  await pressInMenu('ArrowDown', 'ArrowDown', 'Enter')
  expect(await choice).toBe('kick')
  // Escape closes the menu without a choice, which reaches the test as null.
  const nothing = ask(main, 'contextMenu.show', { x: 10, y: 10, items })
  await pressInMenu('Escape')
  expect(await nothing).toBeNull()
})

test('a text field has a menu of its own', async () => {
  attachDefaultEditContextMenu(main.webContents)
  const at = { x: 20, y: 20, button: 'right', clickCount: 1 }
  await main.webContents.page.command('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
  await main.webContents.page.command('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
  // Going up from no entry lands on the last one, which selects the whole text of the field.
  await pressInMenu('ArrowUp', 'Enter')
  const selected = () => main.webContents.evaluate('String(getSelection())')
  await soon(async () => expect(await selected()).toBe('Ada'))
})
