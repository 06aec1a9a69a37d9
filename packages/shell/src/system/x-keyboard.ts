/** What the keys of an X server are in a page, by their numbers: as in `KeyboardEvent.key` and `code`. */
export type XKeys = ReadonlyMap<number, { key: string; code: string }>

/** Those that write nothing, by the first number of each row. */
const PLACES: [number, ...string[]][] = [
  [9, 'Escape'],
  [22, 'Backspace', 'Tab'],
  [36, 'Enter', 'ControlLeft'],
  [50, 'ShiftLeft'],
  [62, 'ShiftRight'],
  [64, 'AltLeft', 'Space', 'CapsLock', 'F1', 'F2', 'F3', 'F4', 'F5', 'F6', 'F7', 'F8', 'F9', 'F10'],
  [77, 'NumLock', 'ScrollLock'],
  [95, 'F11', 'F12'],
  [105, 'ControlRight'],
  [107, 'PrintScreen', 'AltRight'],
  [110, 'Home', 'ArrowUp', 'PageUp', 'ArrowLeft', 'ArrowRight', 'End', 'ArrowDown', 'PageDown'],
  [118, 'Insert', 'Delete'],
  [121, 'AudioVolumeMute', 'AudioVolumeDown', 'AudioVolumeUp'],
  [127, 'Pause'],
  [133, 'MetaLeft', 'MetaRight', 'ContextMenu'],
  [171, 'MediaTrackNext', 'MediaPlayPause', 'MediaTrackPrevious', 'MediaStop'],
  [191, 'F13', 'F14', 'F15', 'F16', 'F17', 'F18', 'F19', 'F20', 'F21', 'F22', 'F23', 'F24'],
]
const CODES = new Map(PLACES.flatMap(([first, ...codes]) => codes.map((code, at) => [first + at, code])))

/** People give these another place on their keyboard. */
const MODIFIERS = new Map([
  [0xffe1, 'Shift'],
  [0xffe2, 'Shift'],
  [0xffe3, 'Control'],
  [0xffe4, 'Control'],
  [0xffe9, 'Alt'],
  [0xffea, 'Alt'],
  [0xffeb, 'Meta'],
  [0xffec, 'Meta'],
  [0xfe03, 'AltGraph'],
])
const MODIFIER_NAMES = new Set(MODIFIERS.values())

export const isModifier = (key: string) => MODIFIER_NAMES.has(key)

/**
 * `symbols` holds for each key what it stands for: first alone and with Shift in the first layout, then in the second. A
 * letter of another script counts as what the second one has there.
 */
export function readKeys(first: number, symbols: readonly (readonly number[])[]): XKeys {
  return new Map(
    symbols.flatMap(([symbol = 0, , second = 0], at) => {
      const code = CODES.get(first + at) ?? ''
      const key = MODIFIERS.get(symbol) ?? characterOf(symbol) ?? characterOf(second) ?? code
      return key ? [[first + at, { key, code }]] : []
    }),
  )
}

/** The first characters have their own numbers, and most others theirs in Unicode. */
function characterOf(symbol: number): string | undefined {
  if (symbol >= 0x20 && symbol <= 0xff) return String.fromCharCode(symbol)
  if (symbol > 0x0100_0000 && symbol <= 0x0110_ffff) return String.fromCodePoint(symbol - 0x0100_0000)
  return undefined
}
