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
  'hotkeys.resetQuestion': 'Reset all hotkeys to defaults? Your own ones are lost.',
  'hotkeys.mainWindowOnly': 'On this system, keys only work in the main window, also the one for talking.',
  'hotkeys.notWhereTheyWrite':
    'Hotkeys also work in other programs, except for keys that write: letters, also with Ctrl or Alt, and Space. For the talk key this always holds.',
  'hotkeys.xProgramsOnly':
    'Hotkeys also work in programs that use X, as most games do, except for keys that write: letters, also with Ctrl or Alt, and Space. For the talk key this always holds.',
  'hotkeys.talkKeyOnWayland':
    'Hold the key to speak. It also works in programs that use X, as most games do.',
  'hotkeys.talkKeyWrites':
    'Hold the key to speak. “{key}” only works in the main window, since people write with it elsewhere. In a game, use another one, such as the right Ctrl key or a mouse button.',
}
