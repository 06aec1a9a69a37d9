import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { SITE } from '../addresses.ts'
import { inUnicode } from '../in-unicode.ts'
import { nativeTheme } from '../native-theme.ts'
import { dumpLocation } from './crash-dumps.ts'
import { connectDevTools, type DevToolsSession } from './devtools.ts'
import { ChromiumFailure } from './failure.ts'
import { findChromium } from './find.ts'
import { noteLastWords } from './last-words.ts'

export type LaunchSettings = {
  /** Of the application. */
  name: string
  /** Where Chromium keeps what the pages store. */
  profile: string
  headless: boolean
  /** How it finds the display. */
  display: { switches: string[]; variables: NodeJS.ProcessEnv }
  /** Where the pages come from, on the loopback address. */
  listenerPort: number
  /** The address of the window that opens with it. */
  address: string
  /** Names the storage of that window. Empty for that of the application. */
  partition: string
  /** Command line switches of the application, with their leading dashes. */
  switches: string[]
}

export type LaunchedChromium = {
  process: ChildProcess
  browser: DevToolsSession
  ended: Promise<void>
  /** What it has told last, in its own words. */
  lastWords(): string
}

const SWITCHES = [
  '--remote-debugging-pipe',
  // Else what people type is lost until a page is drawn.
  '--allow-pre-commit-input',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  // Else it tells of each damaged file of its profile in a box of its own. It makes them anew all the same.
  '--noerrdialogs',
  // Else a page that could not be reached comes again by itself, in the middle of what was opened instead.
  '--disable-auto-reload',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  // The application decides about the windows of its pages.
  '--disable-popup-blocking',
  '--disable-quic',
  '--disable-sync',
  // Windows are there in half the time, and take less memory, when their pages share a process.
  '--process-per-site',
  '--enable-features=NetworkServiceInProcess2',
  '--overscroll-history-navigation=0',
  // Without any network, it would connect no pictures, not even on this computer.
  '--allow-loopback-in-peer-connection',
  // Else Chromium may ask for the key ring, only to encrypt its cookies.
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  // Without it, a bar in each window warns of the resolver rules.
  '--test-type',
]

const UNWANTED_FEATURES = [
  // It asks a search engine what that offers here.
  'AimServerRequestOnStartupEnabled',
  // A page that comes back from the cache would not load again, and tell nobody.
  'BackForwardCache',
  'DropInputEventsWhilePaintHolding',
  // People know no address of the page that fills their screen.
  'FullscreenBubbleShowOrigin',
  'HardwareMediaKeyHandling',
  'MediaRouter',
  // It starts a process for the next window, which needs none.
  'SpareRendererForSitePerProcess',
  // Pictures that a hidden page receives would stand still, also where it draws them in another window.
  'VSyncDecoding',
]

/** Whom Chromium calls at each start for its maker's accounts, messages, models and clock. Nothing of ours needs them. */
const UNWANTED_HOSTS = [
  'accounts.google.com',
  'android.clients.google.com',
  'clients2.google.com',
  'mtalk.google.com',
  'optimizationguide-pa.googleapis.com',
]

const TOKEN_PASSED_WITHIN_MS = 5000

export function launchChromium(settings: LaunchSettings): LaunchedChromium {
  const program = findChromium()
  if (!program) throw new ChromiumFailure()
  const { DISPLAY, WAYLAND_DISPLAY } = process.env
  if (process.platform === 'linux' && !settings.headless && !DISPLAY && !WAYLAND_DISPLAY) {
    throw new Error('There is no display. With --headless, none is needed.')
  }
  const chromium = spawn(program, commandLine(settings), {
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    env: {
      ...process.env,
      ...settings.display.variables,
      ...dumpLocation(settings.profile),
      ...soundName(settings.name),
      ...darkWindows(),
      ...inUnicode(),
    },
    // Ctrl+C in a terminal is meant for the application, which ends Chromium when it is done.
    detached: process.platform !== 'win32',
  })
  const ended = new Promise<void>((resolve) => {
    chromium.once('exit', () => resolve()).once('error', () => resolve())
  })
  const [, , output, toChromium, fromChromium] = chromium.stdio
  const browser = connectDevTools(toChromium as Writable, fromChromium as Readable)
  return { process: chromium, browser, ended, lastWords: noteLastWords(output as Readable) }
}

/** By this, PulseAudio tells what our pages play from what other Chromiums play. */
const soundName = (name: string) => ({
  PULSE_PROP: `${process.env.PULSE_PROP ?? ''} application.id="${name}"`,
})

/** Until Chromium draws something, its windows have the colour that the toolkit of the desktop gives them. */
const darkWindows = () => (nativeTheme.themeSource === 'dark' ? { GTK_THEME: 'Adwaita:dark' } : {})

/** Has the running Chromium open a further window: a second start hands its address over and ends. */
export function openThroughSecondStart(settings: LaunchSettings): void {
  const ownArguments = commandLine(settings).filter((argument) => argument !== '--remote-debugging-pipe')
  spawn(findChromium()!, ownArguments, { stdio: 'ignore' })
}

/** Chromium takes such a token from nobody else. This start opens nothing, and settles when it has ended. */
export async function passThroughSecondStart(token: string, settings: LaunchSettings): Promise<void> {
  const ownArguments = [
    ...profileSwitches(settings),
    ...settings.display.switches,
    '--no-startup-window',
    `--xdg-activation-token=${token}`,
  ]
  const start = spawn(findChromium()!, ownArguments, { stdio: 'ignore', timeout: TOKEN_PASSED_WITHIN_MS })
  await once(start, 'exit').catch(() => {})
}

function commandLine(settings: LaunchSettings): string[] {
  const { headless, display, listenerPort, address, switches } = settings
  return [
    ...SWITCHES,
    ...profileSwitches(settings),
    `--host-resolver-rules=${resolverRules(listenerPort)}`,
    ...display.switches,
    // What is seen of a window before anything is drawn in it.
    ...(nativeTheme.themeSource === 'dark' ? ['--force-dark-mode'] : []),
    ...withUnwantedFeatures(switches),
    ...(headless ? ['--headless', '--screen-info={1920x1080}', address] : [`--app=${address}`]),
  ]
}

function profileSwitches({ profile, partition }: LaunchSettings): string[] {
  return [
    `--user-data-dir=${profile}`,
    // Else Chromium begins with the storage that was used last.
    `--profile-directory=${partition || 'Default'}`,
    // Chromium refuses to run as root with its sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ]
}

function resolverRules(listenerPort: number): string {
  return [
    `MAP *.${SITE}:80 127.0.0.1:${listenerPort}`,
    `MAP ${SITE}:80 127.0.0.1:${listenerPort}`,
    // Another program on another port would get the secret cookie as well.
    `MAP *.${SITE} ^NOTFOUND`,
    ...UNWANTED_HOSTS.map((host) => `MAP ${host} ^NOTFOUND`),
  ].join()
}

/** Of several such switches, Chromium heeds only the last. */
function withUnwantedFeatures(switches: string[]): string[] {
  const name = '--disable-features='
  const features = switches.filter((entry) => entry.startsWith(name)).map((entry) => entry.slice(name.length))
  return [
    ...switches.filter((entry) => !entry.startsWith(name)),
    name + [...UNWANTED_FEATURES, ...features].join(),
  ]
}
