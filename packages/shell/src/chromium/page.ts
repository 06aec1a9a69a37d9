import { EventEmitter, once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { fromStandIn, toStandIn, windowOf } from '../addresses.ts'
import type { PageNote } from '../page-messages.ts'
import type { Command } from './devtools.ts'
import type { Arrival, WindowStart } from './window-start.ts'

type Frame = { id: string; url: string; urlFragment?: string; unreachableUrl?: string }
type Evaluated<Result> = {
  result: Result
  exceptionDetails?: { text: string; exception?: { description?: string } }
}

type Navigation = { loaderId?: string; errorText?: string }

type PageEvents = {
  /** Another document has come, and begins to load. */
  navigated: [address: string]
  navigatedWithin: [address: string]
  ready: []
  loaded: []
  /** Chromium shows an error page instead. */
  failed: [address: string]
  titled: [title: string]
  /** The user or the page wants to close the window. */
  closing: [answer: Answer]
  /** The page is about to give way to another one. */
  leaving: [address: string, answer: Answer]
  /** A window that the page has opened itself. It stays still until somebody prepares it. */
  child: [arrival: Arrival, child: OpeningChild]
  /** What the shell's script in the page tells. */
  note: [note: PageNote]
  crashed: []
  gone: []
}
/** Must be called, and says whether it may happen. */
type Answer = (allowed: boolean) => void
export type OpeningChild = { address: string; frameName: string }

/** The world in which the shell and the application's bridge script run, apart from the page's own scripts. */
export const WORLD = 'shell'

/** A page that hangs goes after half a second, but whoever asks again before makes it stay. */
const CLOSES_WITHIN_MS = 1000
const ABORTED = 'net::ERR_ABORTED'
/** How Chromium and the shell say that a script has lost the document in which it ran. */
export const DOCUMENT_IS_GONE =
  /Target crashed|navigated or closed|Cannot find context|context was destroyed|is gone/

/** A page of Chromium, from the moment it is wanted: commands wait until it is there. */
export class Page extends EventEmitter<PageEvents> {
  address = ''
  isLoading = false
  /** The document of one of our own addresses is there. */
  isReady = false
  isForeign = false
  /** Chromium says so in its place, until the page is loaded anew. */
  isCrashed = false
  isGone = false
  /** What the page has asked to open, and Chromium has not shown us yet. */
  readonly openingChildren: OpeningChild[] = []
  /** Names the storage that the page has beside that of the application. */
  readonly partition: string
  readonly #arrival = Promise.withResolvers<Arrival>()
  readonly #start: WindowStart
  #isStarted = false
  /** The page leaves because we said so, and must not ask whether it may. */
  #leaving = false
  #isClosing = false
  /** Where a link, a script or an embedded frame wants to lead the page. */
  #destination = ''

  constructor(start: WindowStart, partition: string) {
    super()
    this.partition = partition
    this.#start = start
  }

  /** Chromium has the page. Settles when the given commands have prepared it for its first document. */
  async arrive(arrival: Arrival, preparation: Command[]): Promise<void> {
    const { session } = arrival
    this.#follow(arrival)
    const report = (error: Error) => this.report(error)
    const commands: Command[] = [['Page.enable'], ...preparation]
    const prepared = commands.map(([method, params]) => session.command(method, params).catch(report))
    session.command('Runtime.runIfWaitingForDebugger').catch(report)
    this.#arrival.resolve(arrival)
    await Promise.all(prepared)
    // Its document is there from the beginning.
    if (arrival.staysBlank) this.emit('ready')
  }

  async command<Result = unknown>(method: string, params?: object): Promise<Result> {
    const { session } = await this.#arrival.promise
    return session.command<Result>(method, params)
  }

  /** For commands that need no answer. */
  tell(method: string, params?: object): void {
    this.command(method, params).catch((error) => this.report(error))
  }

  /** For what fails while nobody waits for it. That the window or its document has gone meanwhile is no fault. */
  report(error: Error): void {
    if (!this.isGone && !DOCUMENT_IS_GONE.test(error.message)) console.warn('[shell]', error)
  }

  /** Runs a script in the world of the shell, as if the user had asked for it, and answers its settled value. */
  async evaluate<T>(expression: string): Promise<T> {
    const { value } = await this.evaluateTo<{ value: T }>(expression, {
      awaitPromise: true,
      returnByValue: true,
    })
    return value
  }

  /** Answers what DevTools says of the result. */
  async evaluateTo<Result>(expression: string, options: object = {}): Promise<Result> {
    const { targetId: frameId } = await this.#arrival.promise
    const world = await this.command<{ executionContextId: number }>('Page.createIsolatedWorld', {
      frameId,
      worldName: WORLD,
    })
    const { result, exceptionDetails } = await this.command<Evaluated<Result>>('Runtime.evaluate', {
      expression,
      contextId: world.executionContextId,
      userGesture: true,
      ...options,
    })
    if (!exceptionDetails) return result
    throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
  }

  /** Settles when the page has loaded. */
  async open(address: string): Promise<void> {
    const target = toStandIn(address)
    if (!this.#isStarted) {
      this.#isStarted = true
      this.#start.address.resolve(target)
      return this.#untilLoaded()
    }
    if (isFragmentChange(toStandIn(this.address), target)) return this.evaluate(changeFragment(target))
    this.#leaving = true
    const loaded = this.#untilLoaded()
    const { errorText, loaderId } = await this.command<Navigation>('Page.navigate', { url: target })
    // Without a loader nothing will load, as when the address starts a download.
    if (loaderId && errorText !== ABORTED) return loaded
    loaded.catch(() => {})
    this.#leaving = false
    throw new Error(`${errorText}: ${address}`)
  }

  reload(ignoreCache: boolean): void {
    this.#leaving = true
    this.tell('Page.reload', { ignoreCache })
  }

  async close(): Promise<void> {
    if (this.#isClosing) return
    this.#isClosing = true
    const { browser, targetId } = await this.#arrival.promise
    // Chromium forgets to close a page when another document comes at that moment.
    while (!this.isGone) {
      this.#leaving = true
      this.isReady = false
      await browser.command('Target.closeTarget', { targetId }).catch((error) => this.report(error))
      await delay(CLOSES_WITHIN_MS, undefined, { ref: false })
    }
  }

  #follow({ session, targetId, isUnderWay }: Arrival): void {
    // Nobody needs to know of the start page.
    let isAtStart = isUnderWay
    let unreachable: string | undefined
    const isTop = (frameId: string) => frameId === targetId
    // The first comes for what the page itself has begun, the second for everything.
    for (const event of ['Page.frameRequestedNavigation', 'Page.frameStartedNavigating']) {
      session.on(event, ({ frameId, url }: { frameId: string; url: string }) => {
        if (isTop(frameId)) this.#destination = url
      })
    }
    session.on('Page.frameStoppedLoading', ({ frameId }: { frameId: string }) => {
      if (isTop(frameId)) this.#destination = ''
    })
    session.on('Page.frameNavigated', ({ frame }: { frame: Frame }) => {
      if (!isTop(frame.id)) return
      isAtStart = windowOf(frame.url) !== undefined
      if (isAtStart) return
      this.#leaving = false
      this.#destination = ''
      this.isLoading = true
      this.isReady = false
      this.isCrashed = false
      this.address = fromStandIn(frame.url + (frame.urlFragment ?? ''))
      this.emit('navigated', this.address)
      unreachable = frame.unreachableUrl
    })
    session.on('Page.navigatedWithinDocument', ({ frameId, url }: { frameId: string; url: string }) => {
      if (!isTop(frameId)) return
      this.address = fromStandIn(url)
      this.emit('navigatedWithin', this.address)
    })
    session.on('Page.domContentEventFired', () => {
      if (isAtStart) return
      this.isForeign = toStandIn(this.address) === this.address
      this.isReady = !this.isForeign
      this.emit('ready')
    })
    session.on('Page.loadEventFired', () => {
      if (isAtStart) return
      this.isLoading = false
      if (unreachable) this.emit('failed', fromStandIn(unreachable))
      this.emit('loaded')
    })
    session.on('Page.windowOpen', ({ url, windowName }: { url: string; windowName: string }) => {
      this.openingChildren.push({ address: url, frameName: windowName })
    })
    session.on('Page.javascriptDialogOpening', (dialog) => this.#answerDialog(dialog))
    session.on('Inspector.targetCrashed', () => {
      this.isCrashed = true
      session.abandonCommands('Target crashed')
      this.emit('crashed')
      // It would stay blank for ever: nothing leads on from a start page that has crashed.
      if (!this.address) void this.close()
    })
    session.on('ended', () => {
      this.isGone = true
      this.emit('gone')
    })
  }

  #answerDialog({ type, hasBrowserHandler }: { type: string; hasBrowserHandler: boolean }): void {
    const answer = (accept: boolean) => this.tell('Page.handleJavaScriptDialog', { accept })
    if (type !== 'beforeunload') {
      // Without a display nobody can answer, and the page would wait for ever.
      if (!hasBrowserHandler) answer(false)
    } else if (this.#leaving) answer(true)
    else if (this.#destination) {
      this.emit('leaving', fromStandIn(this.#destination), answer)
      this.#destination = ''
    } else this.emit('closing', answer)
  }

  async #untilLoaded(): Promise<void> {
    const settled = new AbortController()
    const { signal } = settled
    const hears = (event: 'loaded' | 'failed' | 'gone') => once(this, event, { signal }).then(() => event)
    const outcome = await Promise.race([hears('loaded'), hears('failed'), hears('gone')])
    settled.abort()
    if (outcome === 'failed') throw new Error('The page cannot be reached.')
    if (outcome === 'gone') throw new Error('The page is gone.')
  }
}

function isFragmentChange(current: string, next: string): boolean {
  return next.includes('#') && current.split('#')[0] === next.split('#')[0]
}

/** The page hears of the change even when the fragment stays the same. */
function changeFragment(address: string): string {
  return `{
    const [oldURL, newURL] = [location.href, ${JSON.stringify(address)}]
    if (oldURL === newURL) dispatchEvent(new HashChangeEvent('hashchange', { oldURL, newURL }))
    else location.href = newURL
  }`
}
