type Accent = { sign: string; mark: string }
type Layout = ReadonlyMap<string, string>

/** By what the browser calls the keys that wait for a letter and give it an accent. */
const ACCENTS = new Map<string | undefined, Accent>([
  ["'", { sign: '´', mark: '\u0301' }],
  ['`', { sign: '`', mark: '\u0300' }],
  ['^', { sign: '^', mark: '\u0302' }],
  ['~', { sign: '~', mark: '\u0303' }],
  ['¨', { sign: '¨', mark: '\u0308' }],
])

/** Puts accents on letters where the browser doesn't: while Ctrl or Alt is held. */
export function createAccents() {
  let layout: Layout | undefined
  let waiting: Accent | undefined

  return {
    async begin(): Promise<void> {
      waiting = undefined
      const { keyboard } = navigator as Navigator & { keyboard?: { getLayoutMap(): Promise<Layout> } }
      layout = await keyboard?.getLayoutMap()
    },

    /** What a key writes. Empty for one that waits for a letter. */
    write({ key, code, shiftKey }: KeyboardEvent): string {
      const accent = waiting
      waiting = undefined
      if (accent && (key === 'Dead' || key === ' ')) return accent.sign
      if (key === 'Dead') {
        // Nobody tells what such a key means with Shift.
        waiting = shiftKey ? undefined : ACCENTS.get(layout?.get(code))
        return ''
      }
      if (!accent || key.length > 1) return key
      const letter = (key + accent.mark).normalize()
      return letter.length === 1 ? letter : accent.sign + key
    },
  }
}
