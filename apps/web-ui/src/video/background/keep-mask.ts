/** The longer side of the grid on which people are told apart, in cells. */
const BLOB_DIM = 48
const PERSON_THRESHOLD = 0.5
const MIN_BLOB_AREA_FRAC = 0.015
/** In diagonals of the grid. */
const CENTER_MAX_NORM_DIST = 0.52

/**
 * Whom the camera is there for: 1 for each pixel of the large person near the middle, 0 for the room and for everybody
 * else in it. The confidences say how surely each pixel shows anybody, from 0 to 1.
 */
export function buildKeepMask(confidences: Float32Array, width: number, height: number): Uint8Array {
  const scale = Math.min(1, BLOB_DIM / Math.max(width, height))
  const gridWidth = Math.max(1, Math.round(width * scale))
  const gridHeight = Math.max(1, Math.round(height * scale))

  const isPerson = new Uint8Array(gridWidth * gridHeight)
  for (let y = 0; y < gridHeight; y += 1)
    for (let x = 0; x < gridWidth; x += 1) {
      const column = Math.min(width - 1, Math.floor(((x + 0.5) * width) / gridWidth))
      const row = Math.min(height - 1, Math.floor(((y + 0.5) * height) / gridHeight))
      if (confidences[row * width + column]! >= PERSON_THRESHOLD) isPerson[y * gridWidth + x] = 1
    }

  const kept = new Uint8Array(width * height)
  const person = findPerson(isPerson, gridWidth, gridHeight)
  if (!person) return kept
  for (let row = 0; row < height; row += 1)
    for (let column = 0; column < width; column += 1) {
      const x = Math.min(gridWidth - 1, Math.floor(((column + 0.5) * gridWidth) / width))
      const y = Math.min(gridHeight - 1, Math.floor(((row + 0.5) * gridHeight) / height))
      const pixel = row * width + column
      if (person.has(y * gridWidth + x) && confidences[pixel]! >= 0.8 * PERSON_THRESHOLD) kept[pixel] = 1
    }
  return kept
}

/** The cells of the one who is largest and nearest to the middle. */
function findPerson(isPerson: Uint8Array, width: number, height: number): Set<number> | undefined {
  const cells = width * height
  const diagonal = Math.hypot(width, height)
  let best: { blob: Set<number>; score: number } | undefined
  for (let cell = 0; cell < cells; cell += 1) {
    if (!isPerson[cell]) continue
    const blob = takeBlob(isPerson, cell, width)
    if (blob.size < Math.max(4, cells * MIN_BLOB_AREA_FRAC)) continue
    let [sumX, sumY] = [0, 0]
    for (const at of blob) {
      sumX += at % width
      sumY += Math.floor(at / width)
    }
    const distance =
      Math.hypot(sumX / blob.size - (width - 1) / 2, sumY / blob.size - (height - 1) / 2) / diagonal
    const score = blob.size - distance * cells * 0.35
    if (distance <= CENTER_MAX_NORM_DIST && (!best || score > best.score)) best = { blob, score }
  }
  return best?.blob
}

/** All that hangs together with this cell. It counts as nobody from now on. */
function takeBlob(isPerson: Uint8Array, first: number, width: number): Set<number> {
  const blob = new Set([first])
  isPerson[first] = 0
  // What is added while a set is gone through comes along.
  for (const cell of blob) {
    const x = cell % width
    const neighbours = [x > 0 ? cell - 1 : -1, x < width - 1 ? cell + 1 : -1, cell - width, cell + width]
    for (const neighbour of neighbours)
      if (isPerson[neighbour]) {
        isPerson[neighbour] = 0
        blob.add(neighbour)
      }
  }
  return blob
}
