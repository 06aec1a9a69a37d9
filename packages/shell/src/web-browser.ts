import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { dumpLocation } from './chromium/crash-dumps.ts'
import { type Attached, connectDevTools, type DevToolsSession } from './chromium/devtools.ts'
import { findChromium } from './chromium/find.ts'
import { profilePlace } from './chromium/profile-place.ts'
import { commandLine } from './command-line.ts'
import { nativeTheme } from './native-theme.ts'
import { displaySwitches } from './system/display.ts'
import { prepareBrowserProfile } from './web-browser-profile.ts'

type WebBrowserOptions = {
  /** Where it keeps what web pages store. */
  profile: string
  /** Stands in its bar, for the page that people look at. There is room for some 15 letters. */
  handOver: { label(): string; open(address: string): void }
}

type Paused = { requestId: string }
type History = { currentIndex: number; entries: { url: string }[] }

const SWITCHES = [
  '--remote-debugging-pipe',
  // People steer it. Pages that think otherwise refuse them the log-in.
  '--disable-blink-features=AutomationControlled',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-mode',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-sync',
  // Else Chromium may ask for the key ring, only to encrypt its cookies.
  '--password-store=basic',
  '--window-size=1100,720',
]
const PROFILE_FREE_WITHIN_MS = 5000

/**
 * A Chromium of its own for web pages, apart from that of the application: its rules are those of the web, and a page
 * that takes it down takes nothing else along. It ends with the application.
 */
export class WebBrowser {
  readonly #options: WebBrowserOptions
  #running?: Promise<DevToolsSession>

  constructor(options: WebBrowserOptions) {
    this.#options = options
  }

  /** Shows a web page, in a further tab where there are some. */
  async open(address: string): Promise<void> {
    const { protocol, href } = new URL(address)
    if (protocol !== 'https:' && protocol !== 'http:') throw new Error('Not the address of a web page.')
    const before = this.#running
    if (!before) return void (await this.#start(href))
    try {
      const browser = await before
      const { targetId } = await browser.command<{ targetId: string }>('Target.createTarget', { url: href })
      await browser.command('Target.activateTarget', { targetId })
    } catch {
      // Its last window has just closed. Somebody else may have noticed that first.
      if (this.#running === before) this.#running = undefined
      await this.open(href)
    }
  }

  /** Settles when it has kept what people want to find again. */
  async close(): Promise<void> {
    const browser = await this.#running?.catch(() => undefined)
    if (!browser) return
    const ended = once(browser, 'ended')
    browser.command('Browser.close').catch(() => {})
    await ended
  }

  #start(address: string): Promise<DevToolsSession> {
    const running = launch(address, this.#options)
    this.#running = running
    const forget = () => {
      if (this.#running === running) this.#running = undefined
    }
    running.then((browser) => browser.once('ended', forget), forget)
    return running
  }
}

/** The one of a start that has just ended may still hold the profile. Then ours gives up, and we try again. */
async function launch(address: string, options: WebBrowserOptions): Promise<DevToolsSession> {
  const program = findChromium()
  if (!program) throw new Error('There is no Chromium, Chrome or Edge on this computer.')
  const profile = profilePlace(options.profile)
  const deadline = performance.now() + PROFILE_FREE_WITHIN_MS
  for (;;) {
    // No page can guess it, so only people hand a page over.
    const handOverAddress = `https://${randomUUID()}.invalid/`
    const bookmark = { name: options.handOver.label(), url: handOverAddress }
    await prepareBrowserProfile(profile, bookmark, nativeTheme.themeSource)
    const child = spawn(program, [...SWITCHES, ...ownSwitches(profile), address], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      env: { ...process.env, ...dumpLocation(profile) },
      detached: process.platform !== 'win32',
    })
    child.on('error', () => {})
    const [, , , toChromium, fromChromium] = child.stdio
    const browser = connectDevTools(toChromium as Writable, fromChromium as Readable)
    browser.on('Target.attachedToTarget', ({ session }: Attached) => {
      heedHandOver(session, handOverAddress, options.handOver.open)
    })
    try {
      const filter = [{ type: 'page' }]
      await browser.command('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter,
      })
      return browser
    } catch (error) {
      if (performance.now() > deadline) throw new Error('Chromium does not start.', { cause: error })
      await delay(200)
    }
  }
}

function ownSwitches(profile: string): string[] {
  return [
    `--user-data-dir=${profile}`,
    // Chromium refuses to run as root with its sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...displaySwitches(),
    ...(commandLine.hasSwitch('headless') ? ['--headless'] : []),
  ]
}

/** The bookmark leads nowhere: it is stopped on its way, and the page that people see stays. */
function heedHandOver(page: DevToolsSession, address: string, open: (address: string) => void): void {
  page.on('Fetch.requestPaused', async ({ requestId }: Paused) => {
    // A page may close at any moment.
    const ask = <Answer>(method: string, params?: object) =>
      page.command<Answer>(method, params).catch(() => undefined)
    const history = await ask<History>('Page.getNavigationHistory')
    await ask('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    const shown = history?.entries[history.currentIndex]?.url ?? ''
    if (/^https?:/.test(shown) && shown !== address) open(shown)
  })
  const patterns = [{ urlPattern: `${address}*` }]
  for (const [method, params] of [
    ['Fetch.enable', { patterns }],
    ['Runtime.runIfWaitingForDebugger', {}],
  ] as const) {
    page.command(method, params).catch(() => {})
  }
}
