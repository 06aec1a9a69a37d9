/** One of the three layers of a picture, a byte for each pixel. */
export type Plane = { readonly width: number; readonly height: number; readonly bytes: Uint8Array }

/**
 * A picture as cameras and encoders have it: all of the brightness, then two layers of colour, each half as wide and half
 * as high.
 */
export type Picture = { readonly bytes: Uint8Array; readonly planes: readonly [Plane, Plane, Plane] }

export function newPicture(width: number, height: number): Picture {
  const [colorWidth, colorHeight] = [(width + 1) >> 1, (height + 1) >> 1]
  const [size, colorSize] = [width * height, colorWidth * colorHeight]
  // Whole words, so that four bytes can be looked at together.
  const bytes = new Uint8Array((size + 2 * colorSize + 3) & ~3)
  const color = (start: number): Plane => ({
    ...{ width: colorWidth, height: colorHeight, bytes: bytes.subarray(start, start + colorSize) },
  })
  return {
    bytes,
    planes: [{ width, height, bytes: bytes.subarray(0, size) }, color(size), color(size + colorSize)],
  }
}

export const newPlane = (width: number, height: number): Plane => ({
  ...{ width, height, bytes: new Uint8Array(width * height) },
})

/** The average of all pixels that come to lie on one. */
export function shrink({ width, height, bytes }: Plane, toWidth: number, toHeight: number): Plane {
  const small = newPlane(toWidth, toHeight)
  const edges = Int32Array.from({ length: toWidth + 1 }, (_, x) => Math.floor((x * width) / toWidth))
  const sums = new Uint32Array(toWidth)
  for (let y = 0; y < toHeight; y += 1) {
    const top = Math.floor((y * height) / toHeight)
    const bottom = Math.max(top + 1, Math.floor(((y + 1) * height) / toHeight))
    sums.fill(0)
    for (let row = top; row < bottom; row += 1) {
      for (let x = 0; x < toWidth; x += 1) {
        const end = Math.max(edges[x]! + 1, edges[x + 1]!)
        let sum = 0
        for (let column = edges[x]!; column < end; column += 1) sum += bytes[row * width + column]!
        sums[x]! += sum
      }
    }
    for (let x = 0; x < toWidth; x += 1) {
      const columns = Math.max(1, edges[x + 1]! - edges[x]!)
      small.bytes[y * toWidth + x] = sums[x]! / (columns * (bottom - top))
    }
  }
  return small
}

/** Fills the larger plane with the smaller one, without steps. */
export function enlarge({ width, height, bytes }: Plane, into: Plane): void {
  const columns = new Int32Array(into.width)
  const shares = new Int32Array(into.width)
  for (let x = 0; x < into.width; x += 1) {
    const at = between((x + 0.5) * (width / into.width) - 0.5, width)
    columns[x] = at
    shares[x] = (at - columns[x]!) * 256
  }
  // One more than there are: the last has a neighbour, too.
  const mixed = new Int32Array(width + 1)
  for (let y = 0; y < into.height; y += 1) {
    const at = between((y + 0.5) * (height / into.height) - 0.5, height)
    const top = Math.floor(at) * width
    const bottom = Math.min(top + width, (height - 1) * width)
    const share = Math.round((at % 1) * 256)
    for (let x = 0; x < width; x += 1) mixed[x] = bytes[top + x]! * (256 - share) + bytes[bottom + x]! * share
    mixed[width] = mixed[width - 1]!
    const row = into.bytes.subarray(y * into.width, (y + 1) * into.width)
    for (let x = 0; x < row.length; x += 1) {
      const column = columns[x]!
      const left = mixed[column]!
      row[x] = (left * 256 + (mixed[column + 1]! - left) * shares[x]! + 32_768) >> 16
    }
  }
}

const between = (at: number, length: number) => Math.min(length - 1, Math.max(0, at))

/** Softens it with a bell curve of this width, in pixels. */
export function blur(plane: Plane, width: number): Plane {
  const reach = Math.ceil(width * 2.5)
  const bell = Float32Array.from({ length: 2 * reach + 1 }, (_, at) =>
    Math.exp(-((at - reach) ** 2) / (2 * width ** 2)),
  )
  const sum = bell.reduce((total, share) => total + share)
  const shares = bell.map((share) => share / sum)
  return blurAndTurn(blurAndTurn(plane, shares), shares)
}

/** Rows become columns. Twice, and all has been softened both ways and lies as before. */
function blurAndTurn({ width, height, bytes }: Plane, shares: Float32Array): Plane {
  const turned = newPlane(height, width)
  const reach = shares.length >> 1
  const row = new Float32Array(width + 2 * reach)
  for (let y = 0; y < height; y += 1) {
    const start = y * width
    row.fill(bytes[start]!, 0, reach)
    row.set(bytes.subarray(start, start + width), reach)
    row.fill(bytes[start + width - 1]!, reach + width)
    for (let x = 0; x < width; x += 1) {
      let sum = 0.5
      for (let at = 0; at < shares.length; at += 1) sum += row[x + at]! * shares[at]!
      turned.bytes[x * height + y] = sum
    }
  }
  return turned
}

/** Leaves of a picture what the mask keeps (255), and puts the background everywhere else (0). */
export function blend(picture: Uint8Array, background: Uint8Array, mask: Uint8Array): void {
  const [pictureWords, backgroundWords, maskWords] = [picture, background, mask].map(
    ({ buffer, byteOffset, length }) => new Int32Array(buffer, byteOffset, length >> 2),
  ) as [Int32Array, Int32Array, Int32Array]
  for (let word = 0; word < maskWords.length; word += 1) {
    const kept = maskWords[word]!
    // Most pixels lie well inside or outside of a person.
    if (kept === -1) continue
    if (kept === 0) {
      pictureWords[word] = backgroundWords[word]!
      continue
    }
    for (let at = word * 4; at < word * 4 + 4; at += 1) {
      const behind = background[at]!
      const share = mask[at]! + (mask[at]! >> 7)
      picture[at] = behind + (((picture[at]! - behind) * share) >> 8)
    }
  }
}
