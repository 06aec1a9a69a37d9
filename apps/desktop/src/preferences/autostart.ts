import { readFileSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { findConnectUrls, parseConnectUrl } from '@brondal/shared/connect/connect-url.ts'
import type { AutostartState } from '@brondal/shared/preferences/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app } from '@brondal/shell/app.ts'
import { desktopExec, desktopText } from '@brondal/shell/system/desktop-entry.ts'
import type { LoginCommand } from '@brondal/shell/system/login-items.ts'
import { keptForApplication } from '../application/kept.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'

/** With this argument the system starts the client at log-in. */
const AUTOSTART_ARG = '--autostart'

export type AutostartSystem = {
  platform: string
  isPackaged: boolean
  /** What starts the running application again. */
  startCommand: LoginCommand
  getLoginItem(command: LoginCommand): boolean
  setLoginItem(item: LoginCommand & { openAtLogin: boolean }): void
}

export const autostartOf = keptForApplication(
  ({ settingsFolder }) =>
    new AutostartService(settingsFolder, {
      platform: process.platform,
      isPackaged: app.isPackaged,
      startCommand: app.getStartCommand(),
      getLoginItem: (command) => app.getLoginItemSettings(command).openAtLogin,
      setLoginItem: (item) => app.setLoginItemSettings(item),
    }),
)

/** Whether the client starts when the user logs in, and whether such a start stays in the tray. */
export class AutostartService {
  readonly #path: string
  readonly #system: AutostartSystem
  #startHidden: boolean

  constructor(settingsFolder: string, system: AutostartSystem) {
    this.#path = join(settingsFolder, 'autostart.json')
    this.#system = system
    const file = readJsonFile(this.#path)
    this.#startHidden = file.ok && Object(file.data).startHidden === true
  }

  get(): AutostartState {
    return { supported: this.isSupported(), enabled: this.isEnabled(), startHidden: this.#startHidden }
  }

  async set(payload: unknown): Promise<AutostartState> {
    const { startHidden, enabled } = Object(payload)
    if (typeof startHidden === 'boolean' && startHidden !== this.#startHidden) {
      this.#startHidden = startHidden
      await saveJson(this.#path, { startHidden }, { pretty: true })
    }
    if (typeof enabled === 'boolean' && this.isSupported()) await this.applyEnabled(enabled)
    return this.get()
  }

  /** Whoever asks for a server as well wants to see it. */
  shouldStartHidden(argv = process.argv): boolean {
    return this.#startHidden && argv.includes(AUTOSTART_ARG) && !findConnectUrls(argv).some(parseConnectUrl)
  }

  isSupported(): boolean {
    return this.#system.isPackaged && ['win32', 'darwin', 'linux'].includes(this.#system.platform)
  }

  isEnabled(): boolean {
    if (!this.isSupported()) return false
    if (this.#system.platform === 'linux') return this.#isLinuxEntryInForce()
    try {
      return this.#system.getLoginItem(this.loginItemOptions())
    } catch (error) {
      console.warn('[autostart] reading login item failed', error)
      return false
    }
  }

  loginItemOptions(): LoginCommand {
    const { path, args } = this.#startCommand(process.env.PORTABLE_EXECUTABLE_FILE)
    return { path, args: [...args, AUTOSTART_ARG] }
  }

  linuxEntryPath(): string {
    const configFolder = process.env.XDG_CONFIG_HOME?.trim() || join(homedir(), '.config')
    return join(configFolder, 'autostart', 'brondal2.desktop')
  }

  async applyEnabled(enabled: boolean): Promise<void> {
    if (this.#system.platform !== 'linux') {
      this.#system.setLoginItem({ ...this.loginItemOptions(), openAtLogin: enabled })
      return
    }
    const path = this.linuxEntryPath()
    if (!enabled) {
      await rm(path, { force: true })
      return
    }
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, this.#linuxEntry().join('\n'))
  }

  /** A build in one file unpacks itself to a temporary folder: what starts next time is the file. */
  #startCommand(oneFile = ''): LoginCommand {
    return oneFile.trim() ? { path: oneFile.trim(), args: [] } : this.#system.startCommand
  }

  #linuxEntry(): string[] {
    const { path, args } = this.#startCommand(process.env.APPIMAGE)
    return [
      '[Desktop Entry]',
      'Type=Application',
      `Name=${desktopText(PRODUCT.name)}`,
      `Exec=${desktopExec([path, ...args])} ${AUTOSTART_ARG}`,
      'Terminal=false',
      'X-GNOME-Autostart-enabled=true',
      '',
    ]
  }

  /** Desktops add lines of their own, or switch an entry off. And one may be left of a build that has moved. */
  #isLinuxEntryInForce(): boolean {
    try {
      const lines = readFileSync(this.linuxEntryPath(), 'utf8').split('\n')
      return !lines.includes('Hidden=true') && this.#linuxEntry().every((line) => lines.includes(line))
    } catch {
      return false
    }
  }
}
