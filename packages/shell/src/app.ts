import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { startAddress } from './addresses.ts'
import { getAppMetrics } from './app-metrics.ts'
import { getPath, isPackagedApp, type PathName, setPath } from './app-paths.ts'
import { ApplicationEvents, mayHappen, type PreventableEvent } from './application-events.ts'
import { allWindows, BrowserWindow } from './browser-window.ts'
import { findDump } from './chromium/crash-dumps.ts'
import { chooseFirstPlace } from './chromium/first-place.ts'
import { profilePlace } from './chromium/profile-place.ts'
import { endChromium, passActivationToken, startChromium, wasChromiumKilled } from './chromium/running.ts'
import { chromiumSwitches, commandLine } from './command-line.ts'
import { ipcMain } from './ipc.ts'
import type { Size, SystemNotification } from './page-messages.ts'
import { endCaptures, giveNoticesBack } from './screen-capture/desktop-capturer.ts'
import { captureSwitches } from './screen-capture/mark.ts'
import { displaySwitches, isOnlyWayland, sessionKind } from './system/display.ts'
import { getLoginItem, type LoginCommand, setLoginItem } from './system/login-items.ts'
import { showNotification } from './system/notifications.ts'
import { acquireInstanceLock, type InstanceLock, type InstanceStart } from './system/single-instance.ts'
import { isUrlSchemeRegistered, registerUrlScheme } from './system/url-schemes.ts'
import { findScreen } from './system/window-tools.ts'
import { systemLocale } from './system-locale.ts'
import { linkedPages, newPages, type WebContents } from './web-contents.ts'

type AppEvents = {
  /** The program was started once more, and that start has handed over its arguments and ended. */
  'second-instance': [start: InstanceStart]
  'web-contents-created': [contents: WebContents]
  /**
   * The pages have crashed, or all of Chromium, and the application ends with it. The dump lies there until the next
   * start.
   */
  'chromium-crashed': [dump: string]
  /** All of Chromium was killed, which leaves no dump, and the application ends with it. */
  'chromium-killed': []
  /** Chromium has ended in order, and written down what the pages have stored. The application ends with it. */
  'chromium-ended': []
  /** Without a listener the application quits. */
  'window-all-closed': []
  /** Whoever prevents it ends the application later with `exit`. */
  'before-quit': [event: PreventableEvent]
}

type Manifest = { name: string; version: string }

const EXITS_WITHIN_MS = 5000

class App extends ApplicationEvents<AppEvents> {
  readonly commandLine = commandLine
  readonly getAppMetrics = getAppMetrics
  readonly getLocale = systemLocale
  /**
   * Where the first window will go. It opens with Chromium, before the application has made it, and goes on without a
   * flicker if the origin is known.
   */
  firstPage = ''
  /** Its size. At the very first start, nobody knows it from the last one. */
  firstSize?: Size
  #name = ''
  #lock: InstanceLock | null = null
  #isEnding = false
  /** Whoever has prevented the last quit ends the application. */
  #isQuitHeld = false
  #tellingOfCrash?: Promise<boolean>
  #profileFolder?: string

  constructor() {
    super()
    newPages.on('created', (contents) => {
      contents.on('render-process-gone', () => this.#tellOfCrash())
      this.emit('web-contents-created', contents)
    })
    ipcMain.handle('shell.showNotification', (_event, notification: SystemNotification) =>
      showNotification(notification, this.getName()),
    )
    allWindows.on('closed', () => {
      if (this.#isEnding) return
      if (this.listenerCount('window-all-closed') === 0) this.quit()
      else this.emit('window-all-closed')
    })
  }

  getName(): string {
    return this.#name || this.#manifest().name
  }

  setName(name: string): void {
    this.#name = name
  }

  getVersion(): string {
    return this.#manifest().version
  }

  getPath(name: PathName): string {
    return getPath(name, () => this.getName())
  }

  setPath(name: PathName, folder: string): void {
    setPath(name, folder)
  }

  /** The folder of the package whose script was started. */
  getAppPath(): string {
    const script = path.resolve(process.argv[1] ?? '')
    let folder = path.dirname(script)
    while (!existsSync(path.join(folder, 'package.json'))) {
      if (folder === path.dirname(folder)) throw new Error(`${script} belongs to no package.`)
      folder = path.dirname(folder)
    }
    return folder
  }

  /** Whether this is an installed program, and no checkout. */
  get isPackaged(): boolean {
    return isPackagedApp(this.getAppPath())
  }

  getResourcesPath(): string {
    const appPath = this.getAppPath()
    return this.isPackaged ? path.dirname(appPath) : path.resolve(appPath, '../../resources')
  }

  /**
   * One instance runs for each `userData` folder. Answers false when another one holds it, which has then received
   * the arguments of this start, and fails when that one hangs. With the lock, Chromium starts at once.
   */
  async requestSingleInstanceLock(): Promise<boolean> {
    const { XDG_ACTIVATION_TOKEN, DESKTOP_STARTUP_ID } = process.env
    const activationToken = XDG_ACTIVATION_TOKEN || DESKTOP_STARTUP_ID
    const handOver = { argv: process.argv, workingDirectory: process.cwd(), activationToken }
    const receive = async (start: InstanceStart) => {
      if (start.activationToken && isOnlyWayland()) await passActivationToken(start.activationToken)
      this.emit('second-instance', start)
    }
    this.#lock ??= await acquireInstanceLock(this.getPath('userData'), handOver, receive)
    if (this.#lock) {
      const { firstPage, firstSize } = this
      if (firstSize)
        await chooseFirstPlace(this.#profile(), startAddress(1, firstPage), firstSize, findScreen)
      // Whoever waits for whenReady() hears of a failure.
      this.#start().catch(() => {})
    }
    return this.#lock !== null
  }

  releaseSingleInstanceLock(): void {
    this.#lock?.release()
    this.#lock = null
  }

  /** Windows can be opened from then on. */
  whenReady(): Promise<void> {
    return this.#start()
  }

  /** Closes all windows and ends, unless a listener of `before-quit` or of a window's `close` prevents it. */
  quit(): void {
    if (!this.#mayQuit()) return
    if (BrowserWindow.getAllWindows().every((window) => window.mayClose())) this.exit(0)
  }

  /** Ends the application and its Chromium without asking anybody. */
  async exit(code = 0): Promise<void> {
    this.#isEnding = true
    this.#lock?.ignoreStarts()
    // A display that hangs answers nobody, and the next start waits for this end.
    setTimeout(() => process.exit(code), EXITS_WITHIN_MS)
    await giveNoticesBack()
    if (await endChromium()) this.emit('chromium-ended')
    await endCaptures()
    process.exit(code)
  }

  /** What starts this application again. */
  getStartCommand(): LoginCommand {
    if (this.isPackaged) return { path: process.execPath, args: [] }
    // Without the flag, any other program of the user opens a debugger in it. An installed one has it built in.
    return { path: process.execPath, args: ['--disable-sigusr1', ...process.argv.slice(1, 2)] }
  }

  /** Registers this program as what the system opens addresses of the scheme with. Answers whether it took it. */
  setAsDefaultProtocolClient(scheme: string): Promise<boolean> {
    return registerUrlScheme(scheme, { ...this.getStartCommand(), name: this.getName() })
  }

  isDefaultProtocolClient(scheme: string): boolean {
    return isUrlSchemeRegistered(scheme, { ...this.getStartCommand(), name: this.getName() })
  }

  getLoginItemSettings(command: LoginCommand = this.getStartCommand()): { openAtLogin: boolean } {
    return { openAtLogin: getLoginItem({ ...command, name: this.getName() }) }
  }

  setLoginItemSettings(item: { openAtLogin: boolean } & Partial<LoginCommand>): void {
    setLoginItem({ ...this.getStartCommand(), ...item, name: this.getName() })
  }

  #start(): Promise<void> {
    return startChromium({
      name: this.getName(),
      profile: this.#profile(),
      headless: commandLine.hasSwitch('headless'),
      display: { switches: displaySwitches(), variables: sessionKind() },
      // Task bars call the windows by their class.
      switches: [`--class=${this.getName()}`, ...captureSwitches(), ...chromiumSwitches()],
      firstPage: this.firstPage,
      pageOf: (ticket) => linkedPages.get(ticket),
      onLost: () => this.#endWithoutChromium(),
    })
  }

  #profile = () => {
    this.#profileFolder ??= profilePlace(path.join(this.getPath('userData'), 'Chromium'))
    return this.#profileFolder
  }

  async #endWithoutChromium(): Promise<void> {
    this.#isEnding = true
    if (this.#isQuitHeld) return
    console.error('[shell] Chromium has ended unexpectedly, and the application ends with it.')
    const hasCrashed = await this.#tellOfCrash()
    // Somebody may have ended it meanwhile.
    if (this.#isQuitHeld) return
    if (!hasCrashed && wasChromiumKilled()) this.emit('chromium-killed')
    if (this.#mayQuit()) this.exit(1)
  }

  /** All pages share a process, so each of them hears of the same crash. Answers whether it was one. */
  #tellOfCrash(): Promise<boolean> {
    this.#tellingOfCrash ??= this.#passDumpOn().finally(() => {
      this.#tellingOfCrash = undefined
    })
    return this.#tellingOfCrash
  }

  async #passDumpOn(): Promise<boolean> {
    const dump = await findDump(this.#profile())
    if (dump) this.emit('chromium-crashed', dump)
    return dump !== undefined
  }

  #mayQuit(): boolean {
    this.#isQuitHeld = !mayHappen((event) => this.emit('before-quit', event))
    if (this.#isQuitHeld) this.#lock?.ignoreStarts()
    return !this.#isQuitHeld
  }

  #manifest(): Manifest {
    return JSON.parse(readFileSync(path.join(this.getAppPath(), 'package.json'), 'utf8'))
  }
}

export const app = new App()
