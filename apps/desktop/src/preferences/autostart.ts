import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import type { AutostartState } from '@brondal/shared/records/preferences.ts'
import { desktopExec, desktopText } from '@brondal/shell/system/desktop-entry.ts'
import type { LoginCommand } from '@brondal/shell/system/login-items.ts'
import { readJsonFile, writeJsonAtomic } from '../settings/json-store.ts'

/** With this argument the system starts the client at log-in. */
export const AUTOSTART_ARG = '--autostart'

export type AutostartSystem = {
  platform: string
  isPackaged: boolean
  /** The running program, as it can be started again. */
  executable: string
  getLoginItem(command: LoginCommand): boolean
  setLoginItem(item: LoginCommand & { openAtLogin: boolean }): void
}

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

  set(payload: unknown): AutostartState {
    const { startHidden, enabled } = Object(payload)
    if (typeof startHidden === 'boolean' && startHidden !== this.#startHidden) {
      this.#startHidden = startHidden
      writeJsonAtomic(this.#path, { startHidden }, { pretty: true })
    }
    if (typeof enabled === 'boolean' && this.isSupported()) this.applyEnabled(enabled)
    return this.get()
  }

  shouldStartHidden(argv = process.argv): boolean {
    return this.#startHidden && argv.includes(AUTOSTART_ARG)
  }

  isSupported(): boolean {
    return this.#system.isPackaged && ['win32', 'darwin', 'linux'].includes(this.#system.platform)
  }

  isEnabled(): boolean {
    if (!this.isSupported()) return false
    if (this.#system.platform === 'linux') return existsSync(this.linuxEntryPath())
    try {
      return this.#system.getLoginItem(this.loginItemOptions())
    } catch (error) {
      console.warn('[autostart] reading login item failed', error)
      return false
    }
  }

  /** The portable build unpacks itself to a temporary folder: what starts next time is the file itself. */
  loginItemOptions(): LoginCommand {
    const portable = process.env.PORTABLE_EXECUTABLE_FILE?.trim()
    return { path: portable || this.#system.executable, args: [AUTOSTART_ARG] }
  }

  linuxEntryPath(): string {
    const configFolder = process.env.XDG_CONFIG_HOME?.trim() || join(homedir(), '.config')
    return join(configFolder, 'autostart', 'brondal2.desktop')
  }

  applyEnabled(enabled: boolean): void {
    if (this.#system.platform !== 'linux') {
      this.#system.setLoginItem({ ...this.loginItemOptions(), openAtLogin: enabled })
      return
    }
    const path = this.linuxEntryPath()
    if (!enabled) {
      rmSync(path, { force: true })
      return
    }
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, linuxEntry(process.env.APPIMAGE?.trim() || this.#system.executable))
  }
}

function linuxEntry(program: string): string {
  const lines = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${desktopText(PRODUCT.name)}`,
    `Exec=${desktopExec([program])} ${AUTOSTART_ARG}`,
    'Terminal=false',
    'X-GNOME-Autostart-enabled=true',
  ]
  return lines.map((line) => `${line}\n`).join('')
}
