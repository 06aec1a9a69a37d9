import { EventEmitter } from 'node:events'
import { readFile } from 'node:fs/promises'
import { fromStandIn } from './addresses.ts'
import { ApplicationEvents, mayHappen, type PreventableEvent } from './application-events.ts'
import type { Command } from './chromium/devtools.ts'
import { dressWindow } from './chromium/dress-window.ts'
import type { OpeningChild } from './chromium/page.ts'
import { wantWindow } from './chromium/running.ts'
import { WindowFrame } from './chromium/window-frame.ts'
import { type Arrival, windowStart } from './chromium/window-start.ts'
import { refuseWindow } from './chromium/windows.ts'
import { receiverOf } from './ipc.ts'
import type { PageNote } from './page-messages.ts'
import { isInTiles } from './system/display.ts'
import { dressNewWindow, flashWindow, setAlwaysOnTop, setInTaskbar, turnTo } from './system/window-tools.ts'
import { hasKeyboard } from './system/x11-windows.ts'
import { WebContents, type WebPreferences } from './web-contents.ts'
import type { Bounds } from './window-place.ts'

export type BrowserWindowOptions = {
  width?: number
  height?: number
  /** Without a place the window opens in the middle of its parent, or of the screen. */
  x?: number
  y?: number
  /** Width and height are those of the page, without the window's frame. */
  useContentSize?: boolean
  minWidth?: number
  minHeight?: number
  maxWidth?: number
  maxHeight?: number
  /** With false, the window stays hidden until `show` is called, at the latest on `ready-to-show`. */
  show?: boolean
  /** The window stays above its parent and closes with it. */
  parent?: BrowserWindow
  /** The parent takes no input while this window is open. */
  modal?: boolean
  /** Stands above what the page calls itself. */
  title?: string
  /** An image file. */
  icon?: string
  /** Seen before the page is drawn, as "#rrggbb". */
  backgroundColor?: string
  alwaysOnTop?: boolean
  /**
   * People type on where they are, be it in another program, until they turn to it. With `alwaysOnTop`, it is there on
   * every desktop.
   */
  comesUnasked?: boolean
  /** What people type before the page is there waits for it, and so does what they press for other programs. */
  beginsWithField?: boolean
  webPreferences?: WebPreferences
}

type WindowEvents = {
  'ready-to-show': []
  close: [event: PreventableEvent]
  closed: []
  focus: []
  blur: []
  show: []
  hide: []
  resize: []
  minimize: []
  restore: []
  maximize: []
  unmaximize: []
  'enter-full-screen': []
  'leave-full-screen': []
}

/** Pages lie below their windows, and know only by type what they open. */
declare module './web-contents.ts' {
  interface AllowedWindow {
    overrideBrowserWindowOptions?: BrowserWindowOptions
  }
  interface WebContentsEvents {
    /** The page has opened a window, and the handler of `setWindowOpenHandler` has allowed it. */
    'did-create-window': [window: BrowserWindow, request: WindowOpenRequest]
  }
}

const STATE_EVENTS = {
  minimized: ['minimize', 'restore'],
  maximized: ['maximize', 'unmaximize'],
  fullscreen: ['enter-full-screen', 'leave-full-screen'],
} as const

const windows = new Map<WebContents, BrowserWindow>()
let lastFocused: BrowserWindow | null = null
let lastBlurAt = Number.NEGATIVE_INFINITY
/** Tells when the last window has closed. */
export const allWindows = new EventEmitter<{ closed: [] }>()

export class BrowserWindow extends ApplicationEvents<WindowEvents> {
  readonly webContents: WebContents
  readonly #frame: WindowFrame
  readonly #parent?: BrowserWindow
  readonly #isModal: boolean
  readonly #comesUnasked: boolean
  #title: string
  #icon = ''
  #backgroundColor: string
  #visibility: 'awaited' | 'shown' | 'hidden'
  #isFocused = false
  #isAlwaysOnTop = false

  /** `opened` is a window that Chromium has opened already, because a page asked for it. */
  constructor(options: BrowserWindowOptions = {}, opened?: Arrival) {
    super()
    const { width = 800, height = 600, x, y, parent, backgroundColor = '#ffffff' } = options
    this.#title = options.title ?? ''
    this.#backgroundColor = backgroundColor
    this.#visibility = options.show === false ? 'awaited' : 'shown'
    this.#parent = parent
    this.#isModal = options.modal ?? false
    this.#comesUnasked = options.comesUnasked ?? false
    const preparation = [backgroundCommand(backgroundColor)]
    this.webContents = new WebContents(options.webPreferences ?? {}, preparation, receiverOf)
    const { page } = this.webContents
    windows.set(this.webContents, this)
    const place = { x, y, width, height, around: parent?.getBounds() }
    windowStart(this.webContents.id).look.resolve({ title: this.#title, backgroundColor, place })
    dressNewWindow(this, options)
    this.#frame = new WindowFrame(page, isInTiles())
    this.#frame.open(place, options.useContentSize ?? false).catch((error) => page.report(error))
    this.setMinimumSize(options.minWidth ?? 0, options.minHeight ?? 0)
    this.setMaximumSize(options.maxWidth ?? 0, options.maxHeight ?? 0)
    if (options.icon) this.setIcon(options.icon).catch((error) => page.report(error))
    if (options.alwaysOnTop) this.setAlwaysOnTop(true)
    this.#follow()

    if (opened) windowStart(this.webContents.id).arrival.resolve(opened)
    else wantWindow(this.webContents.id, page.partition).catch((error) => page.report(error))
  }

  static getAllWindows(): BrowserWindow[] {
    return [...windows.values()]
  }

  static getFocusedWindow(): BrowserWindow | null {
    return BrowserWindow.getAllWindows().find((window) => window.isFocused()) ?? null
  }

  /** For how long none has had the focus. People may be on their way to one whose page is still to come. */
  static unfocusedForMs(): number {
    return BrowserWindow.getFocusedWindow() ? 0 : performance.now() - lastBlurAt
  }

  /** Also while people are in another program, or in a dialog of the system that has just closed. */
  static getLastFocusedWindow(): BrowserWindow | null {
    return lastFocused
  }

  static fromWebContents(contents: WebContents): BrowserWindow | null {
    return windows.get(contents) ?? null
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  /** Closes the window unless a listener of `close` prevents it. */
  close(): void {
    if (this.mayClose()) this.destroy()
  }

  destroy(): void {
    this.webContents.page.close()
  }

  isDestroyed(): boolean {
    return this.webContents.isDestroyed()
  }

  /** Opens the window to view and gives it the focus, unless it has just come unasked. */
  show(): void {
    this.restore()
    if (!this.#comesUnasked || this.#visibility !== 'awaited') this.focus()
    this.#setVisibility('shown')
  }

  /** Minimises the window and takes it out of the task bar, where the window system has a tool for that. */
  hide(): void {
    this.#frame.setState('minimized')
    this.#setVisibility('hidden')
  }

  isVisible(): boolean {
    return this.#visibility === 'shown'
  }

  focus(): void {
    // A new window has the keyboard. If it is somewhere else by now, people have gone on.
    const isNew = this.#visibility === 'awaited'
    // A minimised window that has the focus before it is back forgets that it was maximised.
    this.#frame.stateReached.then(() => {
      this.webContents.page.tell('Page.bringToFront')
      if (!isNew) turnTo(this)
    })
  }

  isFocused(): boolean {
    return this.#isFocused
  }

  minimize = () => this.#frame.setState('minimized')
  isMinimized = () => this.#frame.state === 'minimized'
  maximize = () => this.#frame.setState('maximized')
  isMaximized = () => this.#frame.state === 'maximized'
  isFullScreen = () => this.#frame.state === 'fullscreen'

  restore(): void {
    if (this.isMinimized()) this.#frame.setState('normal')
  }

  unmaximize(): void {
    if (this.isMaximized()) this.#frame.setState('normal')
  }

  setFullScreen(on: boolean): void {
    if (on !== this.isFullScreen()) this.#frame.setState(on ? 'fullscreen' : 'normal')
  }

  getBounds = (): Bounds => ({ ...this.#frame.bounds })
  /** Also while it is maximised, minimised or in full screen. */
  getNormalBounds = (): Bounds => ({ ...this.#frame.normalBounds })
  getSize = (): [width: number, height: number] => [this.#frame.bounds.width, this.#frame.bounds.height]
  setSize = (width: number, height: number) => this.#frame.setSize({ width, height })
  getContentSize = (): [width: number, height: number] => [
    this.#frame.content.width,
    this.#frame.content.height,
  ]
  /** What lies around the page. Until the window has come to rest once, that is nothing. */
  getFrameSize = (): [width: number, height: number] => [this.#frame.frame.width, this.#frame.frame.height]
  setContentSize = (width: number, height: number) => this.#frame.setContentSize({ width, height })
  getMinimumSize = (): [width: number, height: number] => [
    this.#frame.minimum.width,
    this.#frame.minimum.height,
  ]

  setMinimumSize(width: number, height: number): void {
    this.#frame.minimum = { width, height }
  }

  /** Zero sets no limit. */
  setMaximumSize(width: number, height: number): void {
    this.#frame.maximum = {
      width: width || Number.POSITIVE_INFINITY,
      height: height || Number.POSITIVE_INFINITY,
    }
  }

  getTitle(): string {
    return this.#title
  }

  setTitle(title: string): void {
    this.#title = title
    this.dress()
  }

  async setIcon(file: string): Promise<void> {
    const type = file.endsWith('.ico') ? 'x-icon' : 'png'
    this.#icon = `data:image/${type};base64,${await readFile(file, 'base64')}`
    this.dress()
  }

  getBackgroundColor(): string {
    return this.#backgroundColor
  }

  setBackgroundColor(color: string): void {
    this.#backgroundColor = color
    this.webContents.page.tell(...backgroundCommand(color))
  }

  /** The window system does this, where it has a tool for it. */
  setAlwaysOnTop(on: boolean): void {
    this.#isAlwaysOnTop = on
    setAlwaysOnTop(this, on)
  }

  isAlwaysOnTop(): boolean {
    return this.#isAlwaysOnTop
  }

  flashFrame(on: boolean): void {
    flashWindow(this, on)
  }

  getParentWindow(): BrowserWindow | null {
    return this.#parent ?? null
  }

  getChildWindows(): BrowserWindow[] {
    return BrowserWindow.getAllWindows().filter((window) => window.getParentWindow() === this)
  }

  /** Gives the page what belongs to its window. */
  dress(): void {
    const isBlocked = this.#modalChildren().length > 0
    dressWindow(this.webContents.page, { title: this.#title, icon: this.#icon, isBlocked })
  }

  /** Asks the listeners of `close`. */
  mayClose(): boolean {
    return mayHappen((event) => this.emit('close', event))
  }

  #setVisibility(now: 'shown' | 'hidden'): void {
    const before = this.#visibility
    if (now === before) return
    this.#visibility = now
    // A new window is in the task bar already.
    if (before !== 'awaited' || now === 'hidden') setInTaskbar(this, now === 'shown')
    this.emit(now === 'shown' ? 'show' : 'hide')
  }

  #follow(): void {
    const { page } = this.webContents
    page.on('ready', () => this.dress())
    page.on('titled', (title) => this.#title && title !== this.#title && this.dress())
    page.once('loaded', () => {
      this.emit('ready-to-show')
      // Chromium opens no window unseen. Until now this one has shown its background.
      if (this.#visibility === 'awaited') this.hide()
    })
    page.on('closing', (answer) => answer(this.mayClose()))
    page.on('child', (arrival, child) => this.#openChild(child, arrival))
    page.on('note', (note) => this.#heed(note))
    page.on('gone', () => this.#leave())
    if (this.#isModal) this.#parent?.dress()

    this.#frame.on('resized', () => this.emit('resize'))
    this.#frame.on('changed', (now, before) => {
      if (before === 'minimized') {
        this.#setVisibility('shown')
        this.#takeKeyboard()
      }
      if (before !== 'normal') this.emit(STATE_EVENTS[before][1])
      if (now !== 'normal') this.emit(STATE_EVENTS[now][0])
    })
  }

  /** Back from the task bar, Chromium has the keyboard, but gives it to no page until somebody clicks into the window. */
  async #takeKeyboard(): Promise<void> {
    // It may have come back together with all others, while people are in another program.
    if (await hasKeyboard(this)) this.webContents.page.tell('Page.bringToFront')
  }

  #heed(note: PageNote): void {
    if (note.about === 'seen' && this.isMinimized()) {
      // People have brought it back, and press their keys before it has come to rest.
      lastBlurAt = performance.now()
      this.#takeKeyboard()
    }
    if (note.about === 'focus' && note.focused !== this.#isFocused) {
      this.#isFocused = note.focused
      if (note.focused) lastFocused = this
      else lastBlurAt = performance.now()
      this.emit(note.focused ? 'focus' : 'blur')
      if (note.focused) this.#modalChildren()[0]?.focus()
    } else if (note.about === 'close') this.close()
    else if (note.about === 'newWindow') this.#openChild(note)
  }

  /** The page has opened a blank window to draw in, or asks for one at an address. */
  #openChild({ address, frameName }: OpeningChild, opened?: Arrival): void {
    const { webContents } = this
    const url = fromStandIn(address)
    const answer = webContents.decideWindow({ url, frameName })
    if (answer.action === 'deny') {
      if (opened) refuseWindow(opened)
      return
    }
    const child = new BrowserWindow(answer.overrideBrowserWindowOptions, opened)
    if (!opened) child.loadURL(url)
    webContents.emit('did-create-window', child, { url, frameName })
  }

  #leave(): void {
    windows.delete(this.webContents)
    // Its page tells nothing any more.
    if (this.#isFocused) lastBlurAt = performance.now()
    if (lastFocused === this) lastFocused = null
    for (const child of this.getChildWindows()) child.destroy()
    if (this.#isModal) this.#parent?.dress()
    this.emit('closed')
    if (windows.size === 0) allWindows.emit('closed')
  }

  #modalChildren(): BrowserWindow[] {
    return this.getChildWindows().filter((window) => window.#isModal)
  }
}

function backgroundCommand(color: string): Command {
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  return ['Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: 1 } }]
}
