const REMEMBERED = 1024
const NOTHING = -1

/** By the numbers under which a page got packets: which they were, and how their pictures were numbered. */
export function createSent() {
  const numbers = new Int32Array(REMEMBERED).fill(NOTHING)
  const originals = new Uint16Array(REMEMBERED)
  const pictures = new Uint16Array(REMEMBERED)
  const bases = new Uint8Array(REMEMBERED)

  return {
    note(number: number, original: number, picture: number, base: number): void {
      const place = number % REMEMBERED
      numbers[place] = number
      originals[place] = original
      pictures[place] = picture
      bases[place] = base
    },
    forget: () => void numbers.fill(NOTHING),
    has: (number: number) => numbers[number % REMEMBERED] === number,
    original: (number: number) => originals[number % REMEMBERED]!,
    picture: (number: number) => pictures[number % REMEMBERED]!,
    base: (number: number) => bases[number % REMEMBERED]!,
  }
}
