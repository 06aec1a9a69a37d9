import { randomBytes } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { ApplicationEvents, mayHappen, type PreventableEvent, throwApart } from './application-events.ts'
import type { Command } from './chromium/devtools.ts'
import { runInForeignFrames } from './chromium/foreign-frames.ts'
import { tellFilePaths } from './chromium/held-files.ts'
import { toggleInspector } from './chromium/inspector.ts'
import { Page, WORLD } from './chromium/page.ts'
import { admissionCommand } from './chromium/running.ts'
import { type Arrival, forgetWindowStart, windowStart } from './chromium/window-start.ts'
import { addPage } from './chromium/windows.ts'
import { nativeTheme } from './native-theme.ts'
import type { ContextMenuParams, KeyInput, MouseInput, PageNote } from './page-messages.ts'
import { type PageScripts, pageScripts } from './page-script.ts'
import { type Session, session } from './session.ts'
import { createOutbox, type LinkedPage, type Outbox } from './transport/page-link.ts'

export type WebPreferences = {
  /** The file of the bridge script. Its default export is a function that gets a `PageBridge`. */
  preload?: string
  /** Reach the bridge script as `args`. */
  additionalArguments?: string[]
  /** Whether the page may run slower while nobody sees it. It may, unless this is false. */
  backgroundThrottling?: boolean
  /** As for `session.fromPartition`. Without it, the page shares the storage of the application's own pages. */
  partition?: string
}

type ReceiverOf = (page: WebContents, outbox: Outbox) => LinkedPage['receive']

export type WindowOpenRequest = { url: string; frameName: string }
/** Windows stand on their pages, so `browser-window.ts` adds how it can open. */
export interface AllowedWindow {
  action: 'allow'
}
type WindowOpenAnswer = { action: 'deny' } | AllowedWindow
type WindowOpenHandler = (request: WindowOpenRequest) => WindowOpenAnswer

export interface WebContentsEvents {
  'did-start-loading': []
  'dom-ready': []
  'did-finish-load': []
  /** Chromium shows a page of its own instead. */
  'did-fail-load': [url: string]
  'did-navigate': [url: string]
  /** Only the fragment has changed. */
  'did-navigate-in-page': [url: string]
  /** The page wants to leave for another address. */
  'will-navigate': [event: PreventableEvent, url: string]
  'page-title-updated': [title: string]
  /** Each key that is pressed or released in the page. The page gets it as well. */
  'before-input-event': [input: KeyInput]
  /** Keys have gone up without that, as far as the page can know. One that is still down is pressed anew. */
  'lost-keys': []
  /** The same for the buttons of the mouse. */
  'before-mouse-event': [input: MouseInput]
  /** A right click for which the page has no menu of its own. */
  'context-menu': [params: ContextMenuParams]
  'render-process-gone': []
  destroyed: []
}

const pages = new Map<number, WebContents>()
/** The open pages by the tickets that only their scripts know. */
export const linkedPages = new Map<string, LinkedPage>()
export const newPages = new EventEmitter<{ created: [contents: WebContents] }>()
let lastId = 0

nativeTheme.on('updated', () => {
  for (const { page } of pages.values()) page.tell(...themeCommand())
})

/** The page that is shown in a window. */
export class WebContents extends ApplicationEvents<WebContentsEvents> {
  readonly id: number
  /** The page in Chromium. For the shell itself only. */
  readonly page: Page
  readonly session: Session
  #windowOpenHandler: WindowOpenHandler = () => ({ action: 'deny' })
  readonly #preferences: WebPreferences
  readonly #ticket = randomBytes(32).toString('base64url')
  readonly #outbox = createOutbox()

  /**
   * `preparation` is what the window wants done before anything is drawn. What `receiverOf` answers takes all that the
   * page sends.
   */
  constructor(preferences: WebPreferences, preparation: Command[], receiverOf: ReceiverOf) {
    super()
    lastId += 1
    this.id = lastId
    this.#preferences = preferences
    this.session = preferences.partition
      ? session.fromPartition(preferences.partition)
      : session.defaultSession
    const start = windowStart(this.id)
    this.page = new Page(start, this.session.partition)
    const { preload, additionalArguments: args = [] } = preferences
    // Read while Chromium still opens the window.
    const scripts = pageScripts({ ticket: this.#ticket, preload, args })
    start.arrival.promise
      .then(async (arrival) => this.#arrive(arrival, preparation, await scripts))
      .then(start.admission.resolve)
      .catch((error) => this.page.report(error))
    pages.set(this.id, this)
    linkedPages.set(this.#ticket, { outbox: this.#outbox, receive: receiverOf(this, this.#outbox) })
    this.#followPage()
    newPages.emit('created', this)
  }

  static fromId(id: number): WebContents | undefined {
    return pages.get(id)
  }

  static getAllWebContents(): WebContents[] {
    return [...pages.values()]
  }

  /** Settles when the page has loaded. Only another fragment changes nothing else, and is told to the page. */
  loadURL(url: string): Promise<void> {
    const loading = this.page.open(url)
    // Whoever does not wait for it hears of a failure by the event.
    loading.catch(() => {})
    return loading
  }

  getURL(): string {
    return this.page.address
  }

  isLoading(): boolean {
    return this.page.isLoading
  }

  isDestroyed(): boolean {
    return this.page.isGone
  }

  reload(): void {
    this.page.reload(false)
  }

  reloadIgnoringCache(): void {
    this.page.reload(true)
  }

  /** Reaches the listeners that the page's bridge script has for the name, in the order of sending. */
  send(name: string, ...args: unknown[]): void {
    const { address, isGone, isCrashed } = this.page
    if (!isGone && !isCrashed && !isForeign(address)) this.#outbox.post({ event: name, args })
  }

  /** It has yet to deal with a lot of what it was sent. */
  isBehind(): boolean {
    return this.#outbox.isBehind()
  }

  /** Runs a script apart from the page's own, and answers its settled value. */
  evaluate<T>(script: string): Promise<T> {
    return this.page.evaluate(script)
  }

  /** Decides about the windows that the page wants to open. Without it, none opens. */
  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#windowOpenHandler = handler
  }

  decideWindow(request: WindowOpenRequest): WindowOpenAnswer {
    try {
      return this.#windowOpenHandler(request)
    } catch (error) {
      throwApart(error)
      return { action: 'deny' }
    }
  }

  setBackgroundThrottling(allowed: boolean): void {
    this.page.tell('Emulation.setFocusEmulationEnabled', { enabled: !allowed })
  }

  /** Opens the page inspector in a window of its own, or closes it. */
  toggleDevTools(): void {
    toggleInspector(this.page).catch((error) => this.page.report(error))
  }

  cut = () => this.#edit('cut')
  copy = () => this.#edit('copy')
  paste = () => this.#edit('paste')
  selectAll = () => this.#edit('selectAll')

  #edit(command: string): void {
    this.page.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
  }

  async #arrive(arrival: Arrival, preparation: Command[], scripts: PageScripts): Promise<void> {
    const runFirst = 'Page.addScriptToEvaluateOnNewDocument'
    addPage(arrival.targetId, this.page)
    const prepared = this.page.arrive(arrival, [
      [runFirst, { source: scripts.amongOwnScripts, runImmediately: true }],
      [runFirst, { source: scripts.apart, worldName: WORLD, runImmediately: true }],
      themeCommand(),
      ...preparation,
    ])
    runInForeignFrames(scripts.inForeignFrames, arrival.session)
    if (this.#preferences.backgroundThrottling === false) this.setBackgroundThrottling(false)
    await this.page.command(...(await admissionCommand()))
    // One that stands still may answer only after it has been admitted.
    if (arrival.isUnderWay) await prepared
  }

  #followPage(): void {
    const { page } = this
    page.on('navigated', (address) => {
      this.session.decidePermissions(this)
      this.emit('did-start-loading')
      this.emit('did-navigate', address)
    })
    page.on('leaving', (address, answer) => {
      answer(mayHappen((event) => this.emit('will-navigate', event, address)))
    })
    page.on('navigatedWithin', (address) => this.emit('did-navigate-in-page', address))
    page.on('ready', () => this.emit('dom-ready'))
    page.on('loaded', () => this.emit('did-finish-load'))
    page.on('failed', (address) => this.emit('did-fail-load', address))
    page.on('titled', (title) => this.emit('page-title-updated', title))
    page.on('crashed', () => this.emit('render-process-gone'))
    page.on('gone', () => {
      pages.delete(this.id)
      forgetWindowStart(this.id)
      linkedPages.delete(this.#ticket)
      this.emit('destroyed')
    })
    page.on('note', (note) => this.#heed(note))
  }

  #heed(note: PageNote): void {
    if (note.about === 'key') this.emit('before-input-event', note.input)
    else if (note.about === 'lostKeys') this.emit('lost-keys')
    else if (note.about === 'button') this.emit('before-mouse-event', note.input)
    else if (note.about === 'contextMenu') this.emit('context-menu', note.menu)
    else if (note.about === 'milestone') this.#outbox.reached()
    else if (note.about === 'files') tellFilePaths(this.page).catch((error) => this.page.report(error))
  }
}

function themeCommand(): Command {
  const value = nativeTheme.themeSource === 'system' ? '' : nativeTheme.themeSource
  return ['Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] }]
}

function isForeign(address: string): boolean {
  return /^https?:/.test(address)
}
