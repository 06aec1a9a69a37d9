import { parentPort, workerData } from 'node:worker_threads'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { HookNews } from './keyboard-hook.ts'
import { isDown, readNumber, registerHookProcedure, user32 } from './user32.ts'
import { MODIFIER_CODES, MOUSE_CODES } from './virtual-keys.ts'

// Windows calls a keyboard hook on the thread that installed it, and every key of the system waits until that reads its
// messages. So this thread does nothing else, and hears of what is wanted by shared memory.

const WH_KEYBOARD_LL = 13
const PRESSES = [0x100, 0x104]
const RELEASES = [0x101, 0x105]
const CHECK_EVERY_MS = 10
const MESSAGE_BYTES = 48

const wanted: Uint8Array = workerData
/** Whether each of them is down. What has just been wanted is not known yet. */
const known = new Map<number, boolean>()
/** Also of those that nobody wants. */
let lastPressed = 0
let pressedButtons: number[] = []
const tell = (news: HookNews) => parentPort!.postMessage(news)

function note(code: number, isDown: boolean): void {
  if (!known.has(code) || known.get(code) === isDown) return
  known.set(code, isDown)
  const isHeld = (codes: number[]) => codes.some((modifier) => known.get(modifier))
  const { ctrl, alt, shift } = MODIFIER_CODES
  const isAlone = !isDown && code === lastPressed
  tell({ code, isDown, isAlone, ctrl: isHeld(ctrl), alt: isHeld(alt), shift: isHeld(shift) })
}

/** Answers at once, and never keeps a key from other programs. */
const procedure = registerHookProcedure((code, message, record) => {
  try {
    const isPress = PRESSES.includes(message)
    if (code >= 0 && (isPress || RELEASES.includes(message))) {
      const key = readNumber(record)
      if (isPress) lastPressed = key
      note(key, isPress)
    }
  } catch (error) {
    tell({ problem: `LL hook callback error: ${errorMessage(error)}` })
  }
  return user32.CallNextHookEx(null, code, message, record)
})
const hook = user32.SetWindowsHookExW(WH_KEYBOARD_LL, procedure, null, 0)
tell(hook ? { isHooked: true } : { problem: 'SetWindowsHookExW failed' })

/** Those that differed from what we know when they were last checked. */
let doubted = new Set<number>()

/** Finds what the hook does not hear: mouse buttons, and keys that are released while the screen is locked. */
function check(): void {
  const buttons = MOUSE_CODES.filter(isDown)
  if (buttons.some((code) => !pressedButtons.includes(code))) lastPressed = 0
  pressedButtons = buttons
  const differing = new Set<number>()
  for (const [code, isWanted] of wanted.entries()) {
    if (!isWanted) {
      known.delete(code)
      continue
    }
    const isPressed = isDown(code)
    // Whoever records a hotkey still holds it at first, and has not pressed it for what it does.
    if (!known.has(code)) known.set(code, isPressed)
    else if (known.get(code) !== isPressed) differing.add(code)
  }
  // The hook hears of a key before the system says the same.
  for (const code of differing)
    if (MOUSE_CODES.includes(code) || doubted.has(code)) note(code, !known.get(code))
  doubted = differing
}

user32.SetTimer(null, 0, CHECK_EVERY_MS, null)
const message = new Uint8Array(MESSAGE_BYTES)
while (user32.GetMessageW(message, null, 0, 0) > 0) check()
