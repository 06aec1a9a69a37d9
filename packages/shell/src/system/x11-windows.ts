import type { ChildProcess } from 'node:child_process'
import { setTimeout as delay } from 'node:timers/promises'
import { SITE, START_PATH } from '../addresses.ts'
import { chromiumProcessId } from '../chromium/running.ts'
import type { Bounds } from '../window-place.ts'
import type { OwnWindow } from './own-window.ts'
import { typeAhead } from './type-ahead.ts'
import type { XServer, XWindow, XWindowState } from './x-server.ts'

const PAGE_COMES_WITHIN_MS = 10_000
const UNTIL_DRAWN = 'new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))'
/** All keys wait meanwhile, but not for a late field. An input method writes in one that has been drawn. */
const UNTIL_FIELD = `new Promise((isThere) => {
  const patience = setTimeout(isThere, 400)
  addEventListener('focusin', look)
  look()
  function look() {
    if (!document.activeElement?.matches(':read-write')) return
    clearTimeout(patience)
    requestAnimationFrame(() => setTimeout(isThere, 100))
  }
})`

/** Where a window is on the X server. It is there for everybody when its page has come. */
type Place = { xWindow?: XWindow; hasPage: Promise<void>; isDrawn: Promise<void>; comesUnasked?: boolean }

export type WindowBeginning = { comesUnasked?: boolean; beginsWithField?: boolean }

const places = new Map<OwnWindow, Place>()
/** One that a page has opened itself is there before anybody knows of it. */
let stranger: XWindow | undefined
let connecting: Promise<XServer> | undefined

/**
 * The window has its title and its colour before anybody sees it, and stays above its parent. Chromium begins with a
 * white one that is called by its address.
 */
export function dressOnX11(window: OwnWindow, { comesUnasked, beginsWithField }: WindowBeginning): void {
  const hasPage = new Promise<void>((resolve) => window.webContents.once('dom-ready', resolve))
  const isAskedFor = beginsWithField && [...places.keys()].some((other) => other.isFocused())
  const isDrawn = hasPage.then(() => window.webContents.evaluate<void>(UNTIL_DRAWN)).catch(() => {})
  places.set(window, { hasPage, isDrawn, comesUnasked })
  window.once('closed', () => places.delete(window))
  connecting ??= connect()
  if (stranger) connecting.then((server) => welcomeStranger(server)).catch(() => {})
  const hasField = () => window.webContents.evaluate<void>(UNTIL_FIELD).catch(() => {})
  if (isAskedFor)
    connecting.then((server) => typeAhead(window, isDrawn.then(hasField), server)).catch(() => {})
  // Whoever needs more than the looks hears of it.
  connecting.catch(() => {})
}

/** By what programs of the system know the window. Nothing without an X server. */
export const numberOnX11 = (window: OwnWindow) => places.get(window)?.xWindow

/** All windows of another program stay above one of ours. */
export async function keepAboveOnX11(program: ChildProcess, parent: XWindow): Promise<void> {
  connecting ??= connect()
  const server = await connecting.catch(() => undefined)
  if (server && program.pid) program.once('exit', server.setParentOfAll(program.pid, parent))
}

/** Rejects where there is no X server. */
export async function findScreenOnX11(): Promise<Bounds> {
  connecting ??= connect()
  return (await connecting).findScreen()
}

/** Whether the window gets what people type. Where no X server tells, it does. */
export async function hasKeyboard(window: OwnWindow): Promise<boolean> {
  const server = await connecting?.catch(() => undefined)
  return !server || (await server.findKeyboard()) === places.get(window)?.xWindow
}

/** Rejects where there is no X server. */
export async function setStateOnX11(window: OwnWindow, state: XWindowState, on: boolean): Promise<void> {
  const server = await connecting!
  const place = places.get(window)
  await place?.hasPage
  if (place?.xWindow) server.setState(place.xWindow, state, on)
}

async function connect(): Promise<XServer> {
  // Loaded while Chromium still opens its first window.
  const { connectToXServer } = await import('./x-server.ts')
  const server = await connectToXServer()
  server.followTitles(chromiumProcessId, (xWindow, title) => {
    const known = [...places].find(([, place]) => place.xWindow === xWindow)
    const window = known?.[0] ?? welcome(xWindow, title, server)
    const ownTitle = window?.getTitle()
    if (ownTitle && isUnnamed(title)) server.setTitle(xWindow, ownTitle)
    if (!window && isUnnamed(title)) stranger = xWindow
    else if (xWindow === stranger) stranger = undefined
    return window !== undefined
  })
  return server
}

/**
 * Until its page has a title, Chromium calls a window nothing at first, and then by its address. Its notice that somebody
 * shares their screen only begins with that.
 */
const isUnnamed = (title: string) =>
  title === '' || title === 'about:blank' || (title.includes(SITE) && !title.includes(' '))

function welcomeStranger(server: XServer): void {
  const window = stranger && welcome(stranger, '', server)
  if (!stranger || !window) return
  server.setTitle(stranger, window.getTitle())
  stranger = undefined
}

function welcome(xWindow: XWindow, title: string, server: XServer): OwnWindow | undefined {
  const [window, place] = findNewcomer(title) ?? []
  if (!window || !place) return undefined
  place.xWindow = xWindow
  const color = window.getBackgroundColor()
  server.setBackground(xWindow, color)
  const parent = window.getParentWindow()
  const above = parent && places.get(parent)?.xWindow
  if (above) server.setParent(xWindow, above)
  if (place.comesUnasked) server.leaveToItself(xWindow)
  // Until its page has come, Chromium asks for the keyboard.
  if (place.comesUnasked && !window.isAlwaysOnTop()) place.hasPage.then(() => server.giveBack(xWindow))
  // One that starts hidden is seen for a blink.
  if (window.isMinimized()) {
    server.setTakesKeyboard(xWindow, false)
    place.hasPage.then(() => server.setTakesKeyboard(xWindow, true))
  }
  if (!isUnnamed(title)) return window
  // Whatever a page that is late or does not come shows instead, people should see it.
  const patience = delay(PAGE_COMES_WITHIN_MS, undefined, { ref: false })
  Promise.race([place.isDrawn, patience]).then(server.cover(xWindow, color))
  return window
}

/** Windows come in the order in which they were wanted. */
function findNewcomer(title: string): [OwnWindow, Place] | undefined {
  const awaited = [...places].filter(([, place]) => place.xWindow === undefined)
  const named = awaited.find(([window]) => title.endsWith(START_PATH + window.webContents.id))
  if (isUnnamed(title)) return named ?? awaited[0]
  // The first of all may have its real title by the time we look.
  return awaited.find(([window]) => window.getTitle() === title)
}
