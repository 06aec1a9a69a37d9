import { setTimeout as delay } from 'node:timers/promises'
import { chromiumProcessId } from '../chromium/running.ts'
import { commandLine } from '../command-line.ts'
import type { Bounds } from '../window-place.ts'
import type { OwnWindow } from './own-window.ts'
import { runPowerShell } from './powershell.ts'
import { focusInSway } from './sway.ts'
import type { XWindowState } from './x-server.ts'
import { dressOnX11, findScreenOnX11, setStateOnX11, type WindowBeginning } from './x11-windows.ts'

// What Chromium cannot do with its windows, but the window system can.

export function dressNewWindow(window: OwnWindow, begins: WindowBeginning): void {
  if (process.platform === 'linux' && !commandLine.hasSwitch('headless')) dressOnX11(window, begins)
}

const SCREEN_FOUND_WITHIN_MS = 500

/** What windows can take of the screen on which the first one opens, where the system tells without Chromium. */
export async function findScreen(): Promise<Bounds | undefined> {
  const isOnX11 = process.platform === 'linux' && !commandLine.hasSwitch('headless') && process.env.DISPLAY
  // Nothing else keeps the application alive yet.
  if (!isOnX11) return undefined
  const patience = delay(SCREEN_FOUND_WITHIN_MS, undefined)
  return Promise.race([findScreenOnX11().catch(() => undefined), patience])
}

/** Gives the window the keyboard where Chromium may only ask for it. */
export function turnTo(window: OwnWindow): void {
  if (!process.env.SWAYSOCK || commandLine.hasSwitch('headless')) return
  focusInSway(chromiumProcessId(), window.getTitle()).catch((error) => console.warn('[shell]', error))
}

export function setAlwaysOnTop(window: OwnWindow, on: boolean): void {
  mark(window, 'above', on)
}

/** Draws the user's attention to the window's entry in the task bar. */
export function flashWindow(window: OwnWindow, on: boolean): void {
  mark(window, 'demands_attention', on)
}

/** Whether a window that is out of view has an entry in the task bar. */
export function setInTaskbar(window: OwnWindow, on: boolean): void {
  mark(window, 'skip_taskbar', !on)
}

type Mark = XWindowState

const PURPOSES = {
  above: 'keep a window above all others',
  demands_attention: "flash a window's entry in the task bar",
  skip_taskbar: 'take a hidden window out of the task bar',
}

const missing = new Set<Mark>()

async function mark(window: OwnWindow, mark: Mark, on: boolean): Promise<void> {
  if (missing.has(mark) || commandLine.hasSwitch('headless')) return
  try {
    if (process.platform === 'linux') await setStateOnX11(window, mark, on)
    else if (process.platform === 'win32') await markOnWindows(window, mark, on)
    else throw new Error('There is no tool for it.')
  } catch (error) {
    missing.add(mark)
    console.warn(`[shell] This system does not let us ${PURPOSES[mark]}:`, (error as Error).message)
  }
}

/** A new window needs a moment until the window system knows it by its title. */
const TRIES = 10
const TRY_EVERY_MS = 200

async function markOnWindows(window: OwnWindow, mark: Mark, on: boolean): Promise<void> {
  for (let tried = 0; tried < TRIES && !window.isDestroyed(); tried++) {
    const title = await window.webContents.evaluate<string>('document.title').catch(() => '')
    const end = title ? await runPowerShell(MARK, { title, mark, on }) : undefined
    if (end && end.code !== 0) throw new Error(end.errors.trim())
    if (end?.output === 'done') return
    await delay(TRY_EVERY_MS, undefined, { ref: false })
  }
}

const MARK = `
$user32 = Add-Type -PassThru -Namespace Shell -Name User32 -MemberDefinition @'
[DllImport("user32.dll", CharSet = CharSet.Unicode)]
public static extern IntPtr FindWindow(string kind, string title);
[DllImport("user32.dll")]
public static extern bool SetWindowPos(IntPtr window, IntPtr place, int x, int y, int w, int h, uint flags);
[DllImport("user32.dll")]
public static extern bool FlashWindow(IntPtr window, bool on);
'@
$window = $user32::FindWindow('Chrome_WidgetWin_1', $given.title)
if ($window -ne [IntPtr]::Zero) {
  if ($given.mark -eq 'above') {
    $place = if ($given.on) { -1 } else { -2 }
    $keepSizePlaceAndFocus = 0x13
    [void]$user32::SetWindowPos($window, [IntPtr]$place, 0, 0, 0, 0, $keepSizePlaceAndFocus)
  } elseif ($given.mark -eq 'skip_taskbar') {
    # Windows hides the entry with the window.
    $keepSizePlaceAndOrder = 0x17
    $hideOrShow = if ($given.on) { 0x80 } else { 0x40 }
    [void]$user32::SetWindowPos($window, [IntPtr]0, 0, 0, 0, 0, $keepSizePlaceAndOrder -bor $hideOrShow)
  } else { [void]$user32::FlashWindow($window, $given.on) }
  Answer 'done'
}
`
