/** What people read on their keyboard. */
export const hotkeys = {
  'hotkeys.ctrl': 'Strg',
  'hotkeys.ctrlLeft': 'Strg Links',
  'hotkeys.ctrlRight': 'Strg Rechts',
  'hotkeys.alt': 'Alt',
  'hotkeys.altLeft': 'Alt Links',
  'hotkeys.altRight': 'Alt Rechts',
  'hotkeys.shift': 'Umschalt',
  'hotkeys.shiftLeft': 'Umschalt Links',
  'hotkeys.shiftRight': 'Umschalt Rechts',
  'hotkeys.space': 'Leertaste',
  'hotkeys.middleButton': 'Maus 3 (Mitte)',
  'hotkeys.mouseButton': 'Maus {number}',

  'hotkeys.alsoFor': 'Auch für „{action}“',
  'hotkeys.mainWindowOnly': 'Auf diesem System wirken Tasten nur im Hauptfenster, auch die zum Sprechen.',
}
