/** Keys by the numbers that Windows has for them, as long as their token has no rule below. */
const CODES: Record<string, number[]> = {
  mouse3: [4],
  mouse4: [5],
  mouse5: [6],
  backspace: [8],
  tab: [9],
  enter: [13],
  pause: [19],
  capslock: [20],
  escape: [27],
  space: [32],
  pageup: [33],
  pagedown: [34],
  end: [35],
  home: [36],
  arrowleft: [37],
  arrowup: [38],
  arrowright: [39],
  arrowdown: [40],
  insert: [45],
  delete: [46],
  '*': [106],
  '-': [109, 189],
  numlock: [144],
  scrolllock: [145],
  shiftleft: [160],
  shiftright: [161],
  shift: [160, 161],
  ctrlleft: [162],
  ctrlright: [163],
  ctrl: [162, 163],
  altleft: [164],
  altright: [165],
  alt: [164, 165],
}

export const MOUSE_CODES = [1, 2, 4, 5, 6]
export const MODIFIER_CODES = { ctrl: CODES.ctrl!, alt: CODES.alt!, shift: CODES.shift! }
/** Each modifier has one more, whatever its side. */
const MODIFIERS = [16, 17, 18, ...Object.values(MODIFIER_CODES).flat()]
/** All keys but the modifiers. */
export const KEY_CODES = [...Array(256).keys()].filter(
  (code) => code > MOUSE_CODES.at(-1)! && !MODIFIERS.includes(code),
)

/** All keys that a token stands for. `codeOfCharacter` knows the keyboard's layout. */
export function virtualKeysOf(
  token: string,
  codeOfCharacter: (character: string) => number | null,
): readonly number[] {
  const known = CODES[token]
  if (known) return known
  const [, name, number] = /^(numpad|f)(\d{1,2})$/.exec(token) ?? []
  if (name === 'numpad' && number!.length === 1) return [96 + Number(number)]
  if (name === 'f' && Number(number) >= 1 && Number(number) <= 24) return [111 + Number(number)]
  if (/^\d$/.test(token)) return [48 + Number(token), 96 + Number(token)]
  if (/^[a-z]$/.test(token)) return [token.toUpperCase().charCodeAt(0)]
  const code = token.length === 1 ? codeOfCharacter(token) : null
  return code === null ? [] : [code]
}
