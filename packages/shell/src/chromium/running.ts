import { readlinkSync, rmSync, symlinkSync } from 'node:fs'
import { hostname } from 'node:os'
import path from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { startAddress, windowOf } from '../addresses.ts'
import { serveOwnAddress } from '../protocol.ts'
import { type Listener, openListener } from '../transport/listener.ts'
import { type LinkedPage, welcomePage } from '../transport/page-link.ts'
import type { Command } from './devtools.ts'
import { ChromiumFailure } from './failure.ts'
import { prepareNextStart } from './first-place.ts'
import {
  type LaunchedChromium,
  type LaunchSettings,
  launchChromium,
  passThroughSecondStart,
} from './launch.ts'
import { KEPT_PERMISSIONS, keepPermissions, prepareProfile } from './preferences.ts'
import { beginWindow, windowStart } from './window-start.ts'
import { followWindows, isLastWindowClosed, openWindow } from './windows.ts'

type ChromiumSettings = Pick<LaunchSettings, 'name' | 'profile' | 'headless' | 'display' | 'switches'> & {
  /** Where the first window will go, as far as that is known already. */
  firstPage: string
  pageOf(ticket: string): LinkedPage | undefined
  /** Chromium has ended, and nobody has asked for it. */
  onLost(): void
}

type Running = LaunchedChromium & { settings: LaunchSettings; listener: Listener }

const ANSWER_WITHIN_MS = 60_000
const END_WITHIN_MS = 3000
const PROFILE_FREE_WITHIN_MS = 5000

let settings: ChromiumSettings
let running: Promise<Running> | undefined
/** Chromium from its very first moment, when it may not answer yet. */
let launched: LaunchedChromium | undefined
let ending: Promise<boolean> | undefined

/** Settles when Chromium answers. */
export async function startChromium(wanted: ChromiumSettings): Promise<void> {
  if (!running) {
    settings = wanted
    // The first window opens with Chromium itself, before anybody has asked for it.
    running = start(1, wanted.firstPage, '')
  }
  await running
}

/** Opens a window, which arrives at `windowStart(window)`. */
export async function wantWindow(window: number, partition: string): Promise<void> {
  const current = running
  if (!current) throw new Error('Call app.whenReady() before the first window is opened.')
  const chromium = await current
  const firstPage = await Promise.race([windowStart(window).address.promise, ''])
  const wanted = { ...chromium.settings, address: startAddress(window, firstPage), partition }
  if (windowOf(chromium.settings.address) === window) {
    if (partition === chromium.settings.partition) return
    throw new Error('The first window can only have the storage of the application.')
  }
  if (await openWindow(wanted, chromium.browser)) return
  await chromium.ended
  // Several windows may be wanted by now. Chromium starts again with the first of them.
  if (running === current) {
    running = start(window, firstPage, partition)
    running.catch(settings.onLost)
  }
  return wantWindow(window, partition)
}

/** Lets a page reach our addresses. Its storage may be its own, or have lost the cookie with its last window. */
export async function admissionCommand(): Promise<Command> {
  const { listener } = await running!
  return ['Network.setCookie', { ...listener.cookie, path: '/', httpOnly: true, sameSite: 'Strict' }]
}

/** For what concerns more than one page. */
export async function commandBrowser<Result>(method: string, params: object): Promise<Result> {
  const { browser } = await running!
  return browser.command<Result>(method, params)
}

/** The next window that is to come to the front does so in the name of this token. */
export async function passActivationToken(token: string): Promise<void> {
  if (running) await passThroughSecondStart(token, (await running).settings)
}

const firstOrigin = () => new URL(startAddress(1, settings.firstPage)).origin

/** Whether pages there have had it from the start. */
export const isKeptPermission = (name: string, origin: string) =>
  name in KEPT_PERMISSIONS && origin === firstOrigin()

export const chromiumProcessId = () => launched?.process.pid

/** Whoever asks it to end, as a desktop does when people log out, lets it end in order. */
export const wasChromiumKilled = () => launched?.process.exitCode !== 0

/** Answers whether it has ended in order. Without its display it ends at once, as if nothing had happened. */
export function endChromium(): Promise<boolean> {
  ending ??= end()
  return ending
}

async function end(): Promise<boolean> {
  if (!launched) return false
  const { process: chromium, browser, ended } = launched
  const answered = browser.command('Browser.close').then(
    () => true,
    () => false,
  )
  const patience = delay(END_WITHIN_MS, undefined, { ref: false })
  await Promise.race([ended, patience.then(() => chromium.kill('SIGKILL'))])
  const { headless, profile } = settings
  if (!headless) prepareNextStart(profile, startAddress(1, settings.firstPage))
  return chromium.exitCode === 0 && Promise.race([answered, false])
}

async function start(window: number, firstPage: string, partition: string): Promise<Running> {
  const { pageOf, onLost, firstPage: _, ...others } = settings
  const listener = await openListener({
    request: serveOwnAddress,
    windowStart: beginWindow,
    connection: (socket) => welcomePage(socket, pageOf),
  })
  prepareProfile(others.profile)
  claimProfile(others.profile)
  keepPermissions(others.profile, firstOrigin())
  windowStart(window)
  const full = { ...others, listenerPort: listener.port, address: startAddress(window, firstPage), partition }
  const chromium = await launch(full)
  chromium.ended.then(listener.close)
  chromium.browser.once('ended', () => {
    // It ends by itself only after its last window.
    if (!ending && !isLastWindowClosed()) onLost()
  })
  return { ...chromium, settings: full, listener }
}

/**
 * Chromium refuses a profile that another computer has in use, and this one may have had another name when it crashed.
 * Whoever has the lock of the application knows better. Whether that Chromium still runs, the new one finds out.
 */
function claimProfile(profile: string): void {
  const lock = path.join(profile, 'SingletonLock')
  try {
    const processId = readlinkSync(lock).split('-').at(-1)
    rmSync(lock)
    symlinkSync(`${hostname()}-${processId}`, lock)
  } catch {
    // It has ended in order.
  }
}

/** The Chromium of a start that has just ended may still hold the profile. Then ours gives up, and we try again. */
async function launch(settings: LaunchSettings): Promise<LaunchedChromium> {
  const deadline = performance.now() + PROFILE_FREE_WITHIN_MS
  const filter = [{ type: 'page' }]
  for (;;) {
    const chromium = launchChromium(settings)
    launched = chromium
    const { browser } = chromium
    followWindows(browser)
    const patience = setTimeout(() => chromium.process.kill('SIGKILL'), ANSWER_WITHIN_MS)
    try {
      const attaching = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter }
      await browser.command('Target.setAutoAttach', attaching)
      await browser.command('Target.setDiscoverTargets', { discover: true, filter })
      return chromium
    } catch (error) {
      if (ending || performance.now() > deadline)
        throw new ChromiumFailure(chromium.lastWords() || (error as Error).message, { cause: error })
      await delay(200)
    } finally {
      clearTimeout(patience)
    }
  }
}
