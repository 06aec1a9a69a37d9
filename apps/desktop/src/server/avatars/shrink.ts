const LONGEST_EDGE = 320
/** Below that nobody is recognised. */
const SHORTEST_EDGE = 48
const QUALITIES = [90, 80, 70, 60, 50, 40]

/** The best small JPEG of an image that takes at most so many bytes, or else the smallest. None of what is no image. */
export async function shrinkImage(path: string, mostBytes: number): Promise<Buffer | undefined> {
  // Few people ever need it, and it takes longer to load than the rest of the main process.
  const { default: sharp } = await import('sharp')
  const image = await sharp(path, { failOn: 'none' })
    // Phones store how they were held.
    .autoOrient()
    .flatten({ background: 'white' })
    .resize(LONGEST_EDGE, LONGEST_EDGE, { fit: 'inside', withoutEnlargement: true })
    .raw()
    .toBuffer({ resolveWithObject: true })
    .catch(() => undefined)
  if (!image) return undefined

  const { data, info } = image
  let smallest: Buffer | undefined
  for (const edge of edgesFrom(Math.max(info.width, info.height))) {
    for (const quality of QUALITIES) {
      const small = sharp(data, { raw: info }).resize(edge, edge, { fit: 'inside' })
      const jpeg = await small.jpeg({ quality }).toBuffer()
      if (jpeg.length <= mostBytes) return jpeg
      if (!smallest || jpeg.length < smallest.length) smallest = jpeg
    }
  }
  return smallest
}

function* edgesFrom(longest: number): Generator<number> {
  yield longest
  for (let edge = shorter(longest); edge >= SHORTEST_EDGE; edge = shorter(edge)) yield edge
}

const shorter = (edge: number) => Math.floor(edge * 0.75)
