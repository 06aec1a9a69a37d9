import { EventEmitter } from 'node:events'
import type { Size } from '../page-messages.ts'
import { type Bounds, placeOn, sizeOn, type WantedPlace } from '../window-place.ts'
import { noteFirstPlace } from './first-place.ts'
import type { Page } from './page.ts'

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'
type ScreenInfo = {
  availLeft: number
  availTop: number
  availWidth: number
  availHeight: number
  isPrimary: boolean
}
type ChromiumBounds = { left: number; top: number; width: number; height: number; windowState: WindowState }

export async function findPlace(wanted: WantedPlace, anyPage: Page): Promise<Bounds> {
  const screen = await screenOf(anyPage, wanted.around)
  const place = placeOn(screen, wanted)
  noteFirstPlace(place, wanted.around ?? screen)
  return place
}

/** What is free of the screen that has the middle of `around`, else of the primary one. */
async function screenOf(page: Page, around?: Bounds): Promise<Bounds> {
  const { screenInfos } = await page.command<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos')
  const screens = screenInfos.map(({ availLeft, availTop, availWidth, availHeight, isPrimary }) => ({
    ...{ x: availLeft, y: availTop, width: availWidth, height: availHeight },
    isPrimary,
  }))
  const holds = ({ x, y, width, height }: Bounds) => {
    const [right, down] = [around!.x + around!.width / 2 - x, around!.y + around!.height / 2 - y]
    return right >= 0 && right < width && down >= 0 && down < height
  }
  return (around && screens.find(holds)) ?? screens.find(({ isPrimary }) => isPrimary) ?? screens[0]!
}

type WindowOfPage = { windowId: number; bounds: ChromiumBounds }

const ENDLESS: Size = { width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY }

/** Resizing sends many sizes. The limits are applied when it rests, not against the hand that drags. */
const RESTS_AFTER_MS = 200

type FrameEvents = { resized: []; changed: [now: WindowState, before: WindowState] }

/** Size, place and state of one of Chromium's windows. */
export class WindowFrame extends EventEmitter<FrameEvents> {
  bounds: Bounds = { x: 0, y: 0, width: 0, height: 0 }
  /** As the window last rested in its normal state: it comes back to that from any other. */
  #normal: Bounds = this.bounds
  content: Size = this.bounds
  /** What the window has around its page. It is known once the window has come to rest. */
  frame: Size = { width: 0, height: 0 }
  state: WindowState = 'normal'
  #minimum: Size = { width: 0, height: 0 }
  maximum = ENDLESS
  /** What is free of the one on which the window is. */
  #screen = ENDLESS
  /** Settles when Chromium has brought the window into the state that was last wanted. */
  stateReached: Promise<void> = Promise.resolve()
  readonly #page: Page
  readonly #isInTiles: boolean
  /** A minimised window comes back when it is given a place. */
  readonly #placed = Promise.withResolvers<void>()
  #resting?: NodeJS.Timeout

  /** In tiles, the desktop alone gives the window its size. */
  constructor(page: Page, isInTiles: boolean) {
    super()
    this.#page = page
    this.#isInTiles = isInTiles
    page.on('note', (note) => note.about === 'size' && this.#follow(note))
    page.on('gone', () => clearTimeout(this.#resting))
  }

  async open(wanted: WantedPlace, ofContent: boolean) {
    const { x = 0, y = 0, width, height } = wanted
    this.bounds = { x, y, width, height }
    this.#normal = this.bounds
    this.content = { width, height }
    const place = await findPlace(wanted, this.#page)
    // It may be wanted maximised by now: that comes after.
    if (!this.#isInTiles) {
      if (ofContent) this.#place({ x: place.x, y: place.y })
      if (ofContent) this.#sizeContent({ width: place.width, height: place.height })
      else this.#place(place)
    }
    this.#placed.resolve()
  }

  get normalBounds(): Bounds {
    return this.state === 'normal' ? this.bounds : this.#normal
  }

  /** A small screen has no room for more. */
  get minimum(): Size {
    return sizeOn(this.#screen, this.#minimum)
  }

  set minimum(wanted: Size) {
    this.#minimum = wanted
  }

  /** Chromium refuses it for a window that is maximised, minimised or in full screen. */
  setSize(wanted: Size): void {
    if (this.#isInTiles || this.state !== 'normal') return
    const size = sizeOn(this.#screen, wanted)
    // It may still be on its way out of another state.
    this.stateReached.then(() => this.#place(size))
    this.bounds = { ...this.bounds, ...size }
  }

  setContentSize(wanted: Size): void {
    if (this.#isInTiles || this.state !== 'normal') return
    const size = sizeOn(this.#screen, wanted)
    this.stateReached.then(() => this.#sizeContent(size))
    this.content = size
  }

  #place(wanted: Partial<Bounds>): void {
    this.bounds = { ...this.bounds, ...wanted }
    const { x: left, y: top, width, height } = wanted
    this.#setWindow({ left, top, width, height })
  }

  #sizeContent(size: Size): void {
    this.content = size
    this.#withWindow(({ windowId }) => this.#page.command('Browser.setContentsSize', { windowId, ...size }))
  }

  setState(state: WindowState): void {
    const before = this.state
    if (state === before) return
    this.stateReached = this.#placed.promise.then(() => {
      if (needsNormalBetween(before, state)) this.#setWindow({ windowState: 'normal' })
      return this.#setWindow({ windowState: state })
    })
    this.#change(state)
  }

  #setWindow(bounds: Partial<ChromiumBounds>): Promise<void> {
    return this.#withWindow(({ windowId }) =>
      this.#page.command('Browser.setWindowBounds', { windowId, bounds }),
    )
  }

  async #withWindow(act: (window: WindowOfPage) => unknown): Promise<void> {
    try {
      await act(await this.#page.command<WindowOfPage>('Browser.getWindowForTarget'))
    } catch (error) {
      this.#page.report(error as Error)
    }
  }

  /** Only Chromium knows the size with the frame. The page has just told its own. */
  #follow({ content, screen }: { content: Size; screen: Size }): void {
    this.content = content
    this.#screen = screen
    this.#withWindow(({ bounds }) => {
      this.#take(bounds)
      this.emit('resized')
    })
    clearTimeout(this.#resting)
    const look = () => this.#withWindow((window) => this.#rest(window))
    this.#resting = setTimeout(() => this.stateReached.then(look), RESTS_AFTER_MS).unref()
  }

  #take({ left: x, top: y, width, height }: ChromiumBounds): void {
    this.bounds = { x, y, width, height }
  }

  /** Until the window rests, its state may still be the one before. */
  #rest({ bounds }: WindowOfPage): void {
    this.#take(bounds)
    this.#change(bounds.windowState)
    if (this.state !== 'normal') return
    const { width, height } = this.content
    this.frame = { width: bounds.width - width, height: bounds.height - height }
    this.#keepLimits()
    this.#normal = this.bounds
  }

  #change(state: WindowState): void {
    const before = this.state
    this.state = state
    if (state !== before) this.emit('changed', state, before)
  }

  /** Chromium's windows know no limits of their own. */
  #keepLimits(): void {
    const { width, height } = this.bounds
    const { minimum, maximum } = this
    const within = {
      width: Math.min(Math.max(width, minimum.width), maximum.width),
      height: Math.min(Math.max(height, minimum.height), maximum.height),
    }
    if (within.width !== width || within.height !== height) this.setSize(within)
  }
}

/** Chromium says so. A maximised window that is minimised comes back as large as it was. */
function needsNormalBetween(before: WindowState, next: WindowState): boolean {
  if (before === 'maximized' && next === 'minimized') return false
  return before !== 'normal' && next !== 'normal'
}
