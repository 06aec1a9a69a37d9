import { setTimeout as delay } from 'node:timers/promises'
import type { BrowserWindow } from '../browser-window.ts'
import { runPowerShell } from './powershell.ts'
import { runProgram } from './run-program.ts'

/** What Chromium cannot do with its windows. The window system can, where it has a tool for it. */
export function setAlwaysOnTop(window: BrowserWindow, on: boolean): void {
  mark(window, 'above', on)
}

/** Draws the user's attention to the window's entry in the task bar. */
export function flashWindow(window: BrowserWindow, on: boolean): void {
  mark(window, 'demands_attention', on)
}

/** Whether a window that is out of view has an entry in the task bar. */
export function setInTaskbar(window: BrowserWindow, on: boolean): void {
  mark(window, 'skip_taskbar', !on)
}

type Mark = 'above' | 'demands_attention' | 'skip_taskbar'

/** A new window needs a moment until the window system knows it by its title. */
const TRIES = 10
const TRY_EVERY_MS = 200

const missing = new Set<Mark>()

async function mark(window: BrowserWindow, mark: Mark, on: boolean): Promise<void> {
  const markWindow = process.platform === 'win32' ? markOnWindows : markOnX11
  for (let tried = 0; tried < TRIES && !window.isDestroyed() && !missing.has(mark); tried++) {
    const title = await window.webContents.evaluate<string>('document.title').catch(() => '')
    const answer = title ? await markWindow(title, mark, on) : 'no window'
    if (answer === 'done') return
    if (answer === 'no tool') {
      missing.add(mark)
      console.warn(`[shell] This system has no tool to ${PURPOSES[mark]}. On Linux, wmctrl is one.`)
    }
    await delay(TRY_EVERY_MS, undefined, { ref: false })
  }
}

const PURPOSES = {
  above: 'keep a window above all others',
  demands_attention: "flash a window's entry in the task bar",
  skip_taskbar: 'take a hidden window out of the task bar',
}

type Answer = 'done' | 'no window' | 'no tool'

async function markOnX11(title: string, mark: Mark, on: boolean): Promise<Answer> {
  const list = await runProgram('wmctrl', ['-l'])
  if (list.code !== 0) return 'no tool'
  // An id, a desktop, a computer and the title. Of several windows with the title, the newest comes last.
  const windows = list.output.split('\n').map((line) => /^(\S+)\s+\S+\s+\S+ (.*)$/.exec(line))
  const id = windows.findLast((window) => window?.[2] === title)?.[1]
  if (!id) return 'no window'
  await runProgram('wmctrl', ['-i', '-r', id, '-b', `${on ? 'add' : 'remove'},${mark}`])
  return 'done'
}

async function markOnWindows(title: string, mark: Mark, on: boolean): Promise<Answer> {
  const end = await runPowerShell(MARK, { title, mark, on })
  if (end.code !== 0) return 'no tool'
  return end.output === 'done' ? 'done' : 'no window'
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
