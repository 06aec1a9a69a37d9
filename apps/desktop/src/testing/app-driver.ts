import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { endWithProgram } from '@brondal/threads/end-with-program.ts'
import { type Browser, connect, type Page } from 'puppeteer-core'
import { IdentityService } from '../identity/identity-service.ts'

const MAIN = join(import.meta.dirname, '../main.ts')
const FLAGS = ['--disable-sigusr1', '--import', new URL('ends-with-test.ts', import.meta.url).href]
const STARTED_WITHIN_MS = 40_000
const PORT_FILE = 'Chromium/DevToolsActivePort'
/** No test opens a developer's microphone, unless it brings a sound server of its own. */
const NO_SOUND_SERVER = 'unix:/nowhere'
/** Nor does one ask for news or accounts, unless it runs its own community server. */
const NO_COMMUNITY = 'http://127.0.0.1:1'

const WHAT_PEOPLE_READ = `[
  location.hash,
  document.body.innerText,
  ...Array.from(document.querySelectorAll('input, textarea'), (field) => field.name + ': ' + field.value),
].join('\\n')`

export type AppStart = {
  /**
   * An installed client, in place of this checkout. What it keeps lies in a folder that is called like the product,
   * wherever XDG_CONFIG_HOME says: give such a folder.
   */
  program?: string
  args?: string[]
  env?: NodeJS.ProcessEnv
  /** A user-data folder that the test has prepared or that an earlier start has left. Without it, a fresh one. */
  folder?: string
  /** Every window shows this HTML in place of the built pages, which do much by themselves. */
  page?: string
  /** Leaves it alone for so long: a driver slows the start down. */
  driveAfterMs?: number
  /** Without it, a crash opens no window: nobody would ever close that. */
  catchesCrashes?: boolean
}

export type RunningApp = {
  folder: string
  process: ChildProcess
  /** The main window's page. */
  page: Page
  /** The page of another window, by the route that its address fragment begins with. It may still have to open. */
  pageOf(route: string): Promise<Page>
  /** What people read in each of its windows, with what stands in the fields. */
  shown(): Promise<string>
  /** What the application has logged until now. */
  log(): string
  /** Ends it as the system does, and answers its exit code. A fresh folder goes with it. */
  close(): Promise<number | null>
}

/** Runs the whole application, without a display unless `env` names one. */
export async function startApp(start: AppStart = {}): Promise<RunningApp> {
  const { args = [], env, folder: given, page, driveAfterMs = 0, catchesCrashes = false, program } = start
  const folder = given ?? (await newUserDataFolder())
  const pages = page === undefined ? undefined : await servePage(page)
  // What a killed Chromium has left may name somebody else's by now.
  rmSync(join(folder, PORT_FILE), { force: true })
  const crashing = catchesCrashes ? [] : ['--no-crash-main', '--no-crash-renderer']
  const process = launchApp(
    folder,
    ['--remote-debugging-port=0', ...crashing, ...args],
    {
      ...env,
      ...(pages && { BRONDAL_PAGE_SERVER: `http://127.0.0.1:${(pages.address() as AddressInfo).port}` }),
    },
    program,
  )
  await delay(driveAfterMs)
  const browser = await connectTo(folder, process)
  const pageAt = async (address: string) => {
    const target = await browser.waitForTarget((target) => target.url().includes(address))
    return (await target.page())!
  }
  const mainPage = await pageAt('/index.html')
  // A later start of the same folder would open with it, above everything else.
  await mainPage.evaluate("localStorage.setItem('brondal.announcement.orla.seen', '1')")
  return {
    folder,
    process,
    page: mainPage,
    pageOf: (route) => pageAt(`/index.html#${route}`),
    async shown() {
      const pages = await browser.pages()
      const texts = pages.map((page) => page.evaluate(WHAT_PEOPLE_READ).catch((error) => String(error)))
      return (await Promise.all(texts)).join('\n\n')
    },
    log: () => readLogs(folder),
    async close() {
      await browser.disconnect()
      if (isRunning(process)) {
        process.kill('SIGTERM')
        await once(process, 'exit')
      }
      pages?.close()
      if (!given) rmSync(folder, { recursive: true, force: true })
      return process.exitCode
    },
  }
}

/** Of somebody who has told their name: the first start would ask for it, above everything else. */
export async function newUserDataFolder(folder = mkdtempSync(join(tmpdir(), 'brondal-'))): Promise<string> {
  const identities = new IdentityService(join(folder, 'settings'))
  await identities.renameIdentity(identities.getActive().id, 'Tester')
  return folder
}

/**
 * A mere start of the program: nobody waits for its window, and it may hand over to a running one. It never outlives the
 * process of its test.
 */
export function launchApp(
  folder: string,
  args: string[],
  env?: NodeJS.ProcessEnv,
  program?: string,
): ChildProcess {
  const display = env?.DISPLAY || env?.WAYLAND_DISPLAY ? [] : ['--headless']
  const surroundings = {
    ...process.env,
    PULSE_SERVER: NO_SOUND_SERVER,
    BRONDAL_COMMUNITY_URL: NO_COMMUNITY,
    ...env,
  }
  if (program) {
    const installed = spawn(program, [...display, ...args], {
      // Its scripts lie in a place of their own, and nobody else would ever find them compiled.
      env: { ...surroundings, XDG_CONFIG_HOME: dirname(folder), NODE_COMPILE_CACHE: undefined },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    endWithProgram(installed)
    return installed
  }
  return spawn(process.execPath, [...FLAGS, MAIN, ...display, ...args], {
    env: { ...surroundings, BRD_USER_DATA_DIR: folder },
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  })
}

async function servePage(page: string): Promise<Server> {
  const pages = createServer((_request, response) => {
    response.writeHead(200, { 'content-type': 'text/html' }).end(page)
  })
  await once(pages.listen(0, '127.0.0.1'), 'listening')
  return pages
}

/** Every start has a log of its own. */
export function readLogs(folder: string): string {
  const logs = join(folder, 'logs')
  return readdirSync(logs)
    .sort()
    .map((name) => readFileSync(join(logs, name), 'utf8'))
    .join('')
}

/** Chromium takes a free port and writes it down. */
export async function connectTo(folder: string, app?: ChildProcess): Promise<Browser> {
  const deadline = performance.now() + STARTED_WITHIN_MS
  for (;;) {
    try {
      const [port] = readFileSync(join(folder, PORT_FILE), 'utf8').split('\n')
      return await connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null })
    } catch (error) {
      if ((app && !isRunning(app)) || performance.now() > deadline) {
        app?.kill('SIGKILL')
        throw new Error('The application did not start.', { cause: error })
      }
      await delay(20)
    }
  }
}

const isRunning = (app: ChildProcess) => app.exitCode === null && app.signalCode === null
