/**
 * What the keys of an X server are in a page, by their numbers: as in `KeyboardEvent.key` and `code`. Those of the number
 * pad are two things, one of them with NumLock.
 */
export type XKeys = ReadonlyMap<number, readonly { key: string; code: string }[]>

const letters = (row: string) => [...row].map((letter) => `Key${letter}`)
const numpad = (row: string) => [...row].map((digit) => `Numpad${digit}`)

/** Each `code` by the first number of its row. Rare keys have their `key` instead: hotkeys go by that. */
const PLACES: [number, ...string[]][] = [
  [9, 'Escape', ...[...'1234567890'].map((digit) => `Digit${digit}`), 'Minus', 'Equal', 'Backspace'],
  [23, 'Tab', ...letters('QWERTYUIOP'), 'BracketLeft', 'BracketRight', 'Enter'],
  [37, 'ControlLeft', ...letters('ASDFGHJKL'), 'Semicolon', 'Quote', 'Backquote'],
  [50, 'ShiftLeft', 'Backslash', ...letters('ZXCVBNM'), 'Comma', 'Period', 'Slash', 'ShiftRight'],
  [63, 'NumpadMultiply'],
  [64, 'AltLeft', 'Space', 'CapsLock', 'F1', 'F2', 'F3', 'F4', 'F5', 'F6', 'F7', 'F8', 'F9', 'F10'],
  [77, 'NumLock', 'ScrollLock'],
  [79, ...numpad('789'), 'NumpadSubtract', ...numpad('456'), 'NumpadAdd', ...numpad('1230'), 'NumpadDecimal'],
  [93, 'Lang5', 'IntlBackslash', 'F11', 'F12', 'IntlRo'],
  [98, 'Katakana', 'Hiragana', 'Convert', 'HiraganaKatakana', 'NonConvert'],
  [104, 'NumpadEnter', 'ControlRight', 'NumpadDivide', 'PrintScreen', 'AltRight'],
  [110, 'Home', 'ArrowUp', 'PageUp', 'ArrowLeft', 'ArrowRight', 'End', 'ArrowDown', 'PageDown'],
  [118, 'Insert', 'Delete'],
  [121, 'AudioVolumeMute', 'AudioVolumeDown', 'AudioVolumeUp', 'PowerOff', 'NumpadEqual'],
  [127, 'Pause', 'ShowAllWindows', 'NumpadComma', 'HangulMode', 'HanjaMode', 'IntlYen'],
  [133, 'MetaLeft', 'MetaRight', 'ContextMenu', 'Cancel', 'Redo', 'Props', 'Undo', 'Select', 'Copy', 'Open'],
  [143, 'Paste', 'Find', 'Cut', 'Help'],
  [148, 'LaunchApplication2'],
  [150, 'Standby', 'WakeUp', 'LaunchApplication1', 'MailSend'],
  [158, 'LaunchWebBrowser'],
  [160, 'LaunchScreenSaver'],
  [163, 'LaunchMail', 'BrowserFavorites', 'LaunchApplication1', 'BrowserBack', 'BrowserForward'],
  [169, 'Eject', 'Eject', 'MediaTrackNext', 'MediaPlayPause', 'MediaTrackPrevious', 'MediaStop'],
  [175, 'MediaRecord', 'MediaRewind'],
  [179, 'F13', 'BrowserHome', 'BrowserRefresh', 'Close'],
  [189, 'New', 'Redo'],
  [191, 'F13', 'F14', 'F15', 'F16', 'F17', 'F18', 'F19', 'F20', 'F21', 'F22', 'F23', 'F24', 'ModeChange'],
  [208, 'MediaPlayPause', 'MediaPause'],
  [213, 'Standby', 'Close', 'MediaPlayPause', 'MediaFastForward'],
  [218, 'PrintScreen'],
  [220, 'LaunchWebCam'],
  [223, 'LaunchMail'],
  [225, 'BrowserSearch'],
  [231, 'Cancel', 'BrightnessDown', 'BrightnessUp', 'LaunchMusicPlayer', 'DisplaySwap'],
  [239, 'MailSend', 'MailReply', 'MailForward', 'Save'],
]
const CODES = new Map(PLACES.flatMap(([first, ...codes]) => codes.map((code, at) => [first + at, code])))

const NUMBERS = [...Array(256).keys()]

/** The numbers of a key in a page. One whose `code` is not known here may be any. */
export function numbersOf(code: string): number[] {
  const numbers = NUMBERS.filter((number) => CODES.get(number) === code)
  return numbers.length > 0 ? numbers : NUMBERS
}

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
  [0xfe11, 'ShiftLevel5'],
])
const MODIFIER_NAMES = new Set(MODIFIERS.values())

export const isModifier = (key: string) => MODIFIER_NAMES.has(key)

const F1 = 0xffbe
const FIRST_PAD_SYMBOL = 0xff95
/** What the number pad does without NumLock. */
const PAD_KEYS = [
  ...['Home', 'ArrowLeft', 'ArrowUp', 'ArrowRight', 'ArrowDown', 'PageUp', 'PageDown', 'End'],
  ...['Clear', 'Insert', 'Delete'],
]

/** Those of other letters have numbers of their own: the first byte names the alphabet, and the second the letter. */
const ALPHABETS = new Map([
  [1, 'iso-8859-2'],
  [2, 'iso-8859-3'],
  [3, 'iso-8859-4'],
  [5, 'iso-8859-6'],
  [6, 'koi8-u'],
  [7, 'iso-8859-7'],
  [12, 'iso-8859-8'],
  [13, 'windows-874'],
  [19, 'iso-8859-15'],
])

/**
 * `symbols` holds for each key what it stands for: first alone and with Shift in the first layout, then in the second. A
 * letter of another script counts as what the second one has there.
 */
export function readKeys(first: number, symbols: readonly (readonly number[])[]): XKeys {
  return new Map(
    symbols.map(([symbol = 0, shifted = 0, second = 0], at) => {
      const code = CODES.get(first + at) ?? ''
      const key =
        MODIFIERS.get(symbol) ??
        functionKeyOf(symbol) ??
        characterOf(symbol) ??
        characterOf(second) ??
        letterOf(symbol) ??
        code
      const names = code.startsWith('Numpad') ? [padKeyOf(symbol), padKeyOf(shifted)] : [key]
      return [first + at, names.flatMap((name) => (name ? { key: name, code } : []))]
    }),
  )
}

/** Some keyboards have one where others change between Japanese scripts. */
function functionKeyOf(symbol: number): string | undefined {
  return symbol >= F1 && symbol < F1 + 24 ? `F${symbol - F1 + 1}` : undefined
}

/** The first characters have their own numbers, and most others theirs in Unicode. */
function characterOf(symbol: number): string | undefined {
  if (symbol >= 0x20 && symbol <= 0xff) return String.fromCharCode(symbol)
  if (symbol > 0x0100_0000 && symbol <= 0x0110_ffff) return String.fromCodePoint(symbol - 0x0100_0000)
  return undefined
}

function letterOf(symbol: number): string | undefined {
  const alphabet = ALPHABETS.get(symbol >> 8)
  return alphabet && new TextDecoder(alphabet).decode(Uint8Array.of(symbol & 0xff))
}

function padKeyOf(symbol: number): string | undefined {
  if (symbol === 0xff8d) return 'Enter'
  return PAD_KEYS[symbol - FIRST_PAD_SYMBOL] ?? characterOf(symbol - 0xff80)
}
