import type { hotkeys as german } from '../de/hotkeys.ts'

export const hotkeys: Record<keyof typeof german, string> = {
  'hotkeys.ctrl': 'Ctrl',
  'hotkeys.ctrlLeft': 'Left Ctrl',
  'hotkeys.ctrlRight': 'Right Ctrl',
  'hotkeys.alt': 'Alt',
  'hotkeys.altLeft': 'Left Alt',
  'hotkeys.altRight': 'Right Alt',
  'hotkeys.shift': 'Shift',
  'hotkeys.shiftLeft': 'Left Shift',
  'hotkeys.shiftRight': 'Right Shift',
  'hotkeys.space': 'Space',
  'hotkeys.middleButton': 'Mouse 3 (middle)',
  'hotkeys.mouseButton': 'Mouse {number}',

  'hotkeys.alsoFor': 'Also for “{action}”',
  'hotkeys.mainWindowOnly': 'On this system, keys only work in the main window, also the one for talking.',
}
