import { setTimeout as delay } from 'node:timers/promises'
import { endChromium } from '@brondal/shell/chromium/running.ts'
import { app, type BrowserWindow, protocol } from '@brondal/shell/index.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { attachDefaultEditContextMenu } from '../menus/context-menu.ts'
import { ViewPreferencesService } from '../preferences/view.ts'
import type { AppServices } from '../services/app-services.ts'
import { soon } from '../testing/soon.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import type { Dialog } from '../windows/dialog-table.ts'
import { openDialog, openWindowOf } from '../windows/dialogs.ts'
import { openPageWindow } from '../windows/page-window.ts'
import { contextMenuHandlers } from './context-menu.ts'
import { registerRequests } from './register.ts'
import { windowHandlers } from './windows.ts'

/** A page that asks what the test wants to know, and by itself as soon as its address changes. */
const PAGE = `<body><input value="Ada"><script>
  const ask = (name, payload) => brondal.invoke(name, payload).catch((error) => 'refused: ' + error.message)
  addEventListener('ask', async ({ detail }) => {
    const answer = JSON.stringify(await ask(...JSON.parse(detail)) ?? null)
    dispatchEvent(new CustomEvent('answer', { detail: answer }))
  })
  addEventListener('hashchange', () => ask('connection.selectNode', location.hash))
  brondal.on('app.channelTreePopoutChanged', ({ open }) => { document.title += open ? ' opened' : ' closed' })
</script>`

const registry = openTestRegistry()
const { connections } = registry
const viewPreferences = new ViewPreferencesService(registry.settingsFolder)
const services = { connection: connections, viewPreferences } as AppServices
let main: BrowserWindow
const windows = { main: () => main } as AppWindows
const heard: string[] = []
let served: string[]

beforeAll(async () => {
  app.commandLine.appendSwitch('headless')
  app.setPath('userData', registry.settingsFolder)
  app.on('window-all-closed', () => {})
  protocol.registerSchemesAsPrivileged([{ scheme: 'brd-app' }])
  protocol.handle('brd-app', () => new Response(PAGE, { headers: { 'content-type': 'text/html' } }))
  served = registerRequests(
    {
      ...registry.requests,
      ...windowHandlers(services, windows),
      ...contextMenuHandlers(),
      'connection.selectNode': async (nodeId) => {
        await delay(20)
        heard.push(`${nodeId} for ${connections.currentInvokeConnectionId()}`)
        return nodeId
      },
    },
    connections,
  )
  await app.whenReady()
  main = openPageWindow('', {})
  await isReady(main)
})
beforeEach(() => {
  heard.length = 0
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterAll(async () => {
  await endChromium()
  await registry.close()
})

const isReady = (window: BrowserWindow) =>
  new Promise<void>((resolve) => void window.once('ready-to-show', resolve))

/** What the page of a window gets for a request. */
function ask(window: BrowserWindow, ...request: [name: string, payload?: unknown]): Promise<unknown> {
  const detail = JSON.stringify(JSON.stringify(request))
  return window.webContents.evaluate(`new Promise((resolve) => {
    addEventListener('answer', ({ detail }) => resolve(JSON.parse(detail)), { once: true })
    dispatchEvent(new CustomEvent('ask', { detail: ${detail} }))
  })`)
}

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
    request: ['serverNicknames.list'],
    answer: 'refused: The request "serverNicknames.list" is not served yet.',
  },
])('$request.0 is answered with: $answer', async ({ request, answer }) => {
  expect(await ask(main, ...request)).toBe(answer)
  expect(served.includes(request[0])).toBe(!answer.includes('not served'))
})

type GroupRequest = { name: string; connectionId?: string }
const groupDialog: Dialog<GroupRequest> = {
  size: [400, 300],
  minimum: [200, 100],
  background: '#28282e',
  title: ({ name }) => name,
  view: 'permission-group-rename',
  parameters: ({ name }) => ({ name }),
  isBoundToTab: true,
}

test('a dialog asks about its own server, and about the next one as soon as it shows that', async () => {
  const group = { name: 'A&B #1?', connectionId: 'first' }
  const dialog = await openDialog(groupDialog, group, services, windows)
  await isReady(dialog)
  await Promise.all([
    ask(dialog, 'connection.selectNode', 'dialog'),
    ask(main, 'connection.selectNode', 'main'),
  ])
  expect(heard.sort()).toEqual(['dialog for first', 'main for null'])

  heard.length = 0
  const { webContents } = await openDialog(
    groupDialog,
    { ...group, connectionId: 'second' },
    services,
    windows,
  )
  expect(webContents).toBe(dialog.webContents)
  await soon(() => expect(heard).toHaveLength(1))
  const [, query] = heard[0]!.split(' ')[0]!.split('?')
  expect(Object.fromEntries(new URLSearchParams(query))).toEqual({ ...group, connectionId: 'second' })
  expect(heard[0]).toMatch(/ for second$/)

  dialog.close()
  await soon(() => expect(openWindowOf(groupDialog)).toBeUndefined())
  expect(connections.rendererPin(webContents.id)).toBeUndefined()
})

test('the channel tree has one window of its own, and the main window knows', async () => {
  await ask(main, 'app.openChannelTreeWindow')
  await ask(main, 'app.openChannelTreeWindow')
  expect(await ask(main, 'app.getChannelTreePopout')).toEqual({ open: true })
  expect(viewPreferences.get().channelTreePoppedOut).toBe(true)
  await ask(main, 'app.closeChannelTreeWindow')
  const title = () => main.webContents.evaluate('document.title')
  await soon(async () => expect(await title()).toBe('opened closed'))
  expect(viewPreferences.get().channelTreePoppedOut).toBe(false)
})

const isMenuOpen = () => main.webContents.evaluate(`document.querySelector('html > div') !== null`)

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
  await pressInMenu('ArrowDown', 'ArrowDown', 'Enter')
  expect(await choice).toBe('kick')
  const nothing = ask(main, 'contextMenu.show', { x: 10, y: 10, items })
  await pressInMenu('Escape')
  expect(await nothing).toBeNull()
})

test('a text field has a menu of its own', async () => {
  attachDefaultEditContextMenu(main.webContents)
  const at = { x: 20, y: 20, button: 'right', clickCount: 1 }
  await main.webContents.page.command('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
  await main.webContents.page.command('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
  await pressInMenu('ArrowUp', 'Enter')
  const selected = () => main.webContents.evaluate('String(getSelection())')
  await soon(async () => expect(await selected()).toBe('Ada'))
})
