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
  'hotkeys.resetQuestion':
    'Die Tastenbelegung auf Standard zurücksetzen? Deine eigenen Tasten gehen dabei verloren.',
  'hotkeys.mainWindowOnly': 'Auf diesem System wirken Tasten nur im Hauptfenster, auch die zum Sprechen.',
  'hotkeys.notWhereTheyWrite':
    'Hotkeys wirken auch in anderen Programmen. Ausgenommen sind Tasten, die schreiben: Buchstaben, auch mit Strg oder Alt, und die Leertaste. Für die Taste zum Sprechen gilt das immer.',
  'hotkeys.xProgramsOnly':
    'Hotkeys wirken auch in Programmen, die X benutzen, wie die meisten Spiele. Ausgenommen sind Tasten, die schreiben: Buchstaben, auch mit Strg oder Alt, und die Leertaste. Für die Taste zum Sprechen gilt das immer.',
  'hotkeys.talkKeyOnWayland':
    'Zum Sprechen Taste halten. Sie wirkt auch in Programmen, die X benutzen, wie die meisten Spiele.',
  'hotkeys.talkKeyWrites':
    'Zum Sprechen Taste halten. „{key}“ wirkt nur im Hauptfenster, denn anderswo schreibt man damit. Im Spiel hilft eine andere, etwa Strg rechts oder eine Maustaste.',
}
