import { existsSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { BrowserWindow } from '../browser-window.ts'
import { commandLine } from '../command-line.ts'
import { isOnlyWayland } from '../system/display.ts'
import { showNotification } from '../system/notifications.ts'
import { numberOnX11 } from '../system/x11-windows.ts'
import { shellTexts } from '../texts.ts'
import { drawnDialogs } from './drawn-dialogs.ts'
import { linuxDialogs } from './linux-dialogs.ts'
import { macDialogs } from './mac-dialogs.ts'
import type { FileFilter, FileQuestion, Question, SystemDialogs } from './questions.ts'
import { windowsDialogs } from './windows-dialogs.ts'

type MessageBoxOptions = {
  type?: Question['kind']
  title?: string
  message: string
  detail?: string
  buttons?: string[]
  defaultId?: number
  /** What closing the box counts as: without it, the last button. */
  cancelId?: number
}

type FileDialogOptions = {
  title?: string
  /** A folder, a file or a mere file name. */
  defaultPath?: string
  buttonLabel?: string
  filters?: FileFilter[]
}
type SaveDialogOptions = FileDialogOptions
type OpenDialogOptions = FileDialogOptions & {
  properties?: ('openFile' | 'openDirectory' | 'multiSelections')[]
}

const NOTIFICATION_READ_WITHIN_MS = 10_000

/** A window may come first: what has to be drawn is drawn in it, else in the one that is in use. */
type Given<Options> = [options: Options] | [window: BrowserWindow | null | undefined, options: Options]

export const dialog = {
  async showMessageBox(...given: Given<MessageBoxOptions>): Promise<{ response: number }> {
    const options = given.at(-1) as MessageBoxOptions
    const buttons = options.buttons?.length ? options.buttons : [shellTexts().ok]
    const question: Question = {
      kind: options.type ?? 'none',
      title: options.title ?? '',
      message: options.message,
      detail: options.detail ?? '',
      buttons,
      defaultButton: options.defaultId ?? 0,
      cancelButton: options.cancelId ?? buttons.length - 1,
    }
    return { response: await withDialogs(given, (dialogs) => dialogs.ask(question)) }
  },

  async showOpenDialog(
    ...given: Given<OpenDialogOptions>
  ): Promise<{ canceled: boolean; filePaths: string[] }> {
    const { properties = [] } = given.at(-1) as OpenDialogOptions
    const filePaths = await chooseFiles(given, {
      purpose: properties.includes('openDirectory') ? 'openFolder' : 'openFiles',
      several: properties.includes('multiSelections'),
    })
    return { canceled: filePaths.length === 0, filePaths }
  },

  async showSaveDialog(...given: Given<SaveDialogOptions>): Promise<{ canceled: boolean; filePath: string }> {
    const [filePath = ''] = await chooseFiles(given, { purpose: 'saveFile' })
    return { canceled: filePath === '', filePath }
  },

  /**
   * Settles when the message was read. Where it cannot be shown, it is printed. Whoever has started us with a click reads
   * that nowhere, so the desktop tells it as well: Xfce and LXQt have no dialogs for others.
   */
  async showErrorBox(title: string, content: string): Promise<void> {
    try {
      await dialog.showMessageBox({ type: 'error', title, message: content })
    } catch {
      console.error(`${title}\n${content}`)
      if (process.stderr.isTTY) return
      const notification = { title, text: content, name: '' }
      await Promise.race([showNotification(notification, title), delay(NOTIFICATION_READ_WITHIN_MS)])
    }
  },
}

const PURPOSE_TEXTS = { openFiles: 'open', openFolder: 'choose', saveFile: 'save' } as const

function chooseFiles(
  given: Given<FileDialogOptions>,
  { purpose, several = false }: { purpose: FileQuestion['purpose']; several?: boolean },
): Promise<string[]> {
  const { title, defaultPath = '', buttonLabel, filters = [] } = given.at(-1) as FileDialogOptions
  const texts = shellTexts()
  const start = path.resolve(homedir(), defaultPath)
  const startsInFolder = statSync(start, { throwIfNoEntry: false })?.isDirectory() ?? false
  const folder = startsInFolder ? start : path.dirname(start)
  const question: FileQuestion = {
    purpose,
    several,
    title: title ?? texts[PURPOSE_TEXTS[purpose]],
    buttonLabel: buttonLabel ?? texts[PURPOSE_TEXTS[purpose]],
    folder: existsSync(folder) ? folder : homedir(),
    fileName: startsInFolder ? '' : path.basename(start),
    filters: filters.length > 0 ? filters : [{ name: texts.allFiles, extensions: ['*'] }],
  }
  return withDialogs(given, (dialogs) => dialogs.chooseFiles(question))
}

async function withDialogs<T>(
  given: Given<object>,
  show: (dialogs: SystemDialogs) => Promise<T>,
): Promise<T> {
  const system = systemDialogs(findWindow(given))
  try {
    if (system) return await show(system)
  } catch (error) {
    console.warn('[dialog] drawn by us, because the system says:', (error as Error).message)
  }
  const window = findWindow(given)
  if (!window) throw new Error('There is no window in which the dialog could be shown.')
  return show(drawnDialogs(window.webContents))
}

function findWindow(given: Given<object>): BrowserWindow | undefined {
  const wanted = given.length === 2 ? given[0] : undefined
  const windows = [wanted, BrowserWindow.getLastFocusedWindow(), ...BrowserWindow.getAllWindows()]
  return windows.find((window) => window?.isVisible() && !window.isDestroyed()) ?? undefined
}

function systemDialogs(parent?: BrowserWindow): SystemDialogs | undefined {
  // Nobody would see them.
  if (commandLine.hasSwitch('headless')) return undefined
  // There, a click on our window would hide them behind it.
  if (parent && isOnlyWayland()) return undefined
  if (process.platform === 'win32') return windowsDialogs
  return process.platform === 'darwin' ? macDialogs : linuxDialogs(parent && numberOnX11(parent))
}
