import { computeSecurityLevel } from './security-level.ts'
import { createSha1Lanes, SHA1_START } from './sha1-lanes.ts'

const BLOCK_BYTES = 64
/** Behind the text a block needs room for an end mark and the text's length. */
const LONGEST_TWO_BLOCKS = 2 * BLOCK_BYTES - 9
/** Offsets that differ in their last four digits only share the rest of their block. */
const RUN = 10_000

/** The smallest offset at which a key reaches a level, or undefined when none up to `lastOffset` does. */
export function findKeyOffset(
  publicKeyText: string,
  level: number,
  lastOffset = Number.MAX_SAFE_INTEGER,
): number | undefined {
  const reachesLevel = (offset: number) => computeSecurityLevel(publicKeyText, offset) >= level
  let findFast: ReturnType<typeof fastSearch> | undefined
  for (let first = 0; first <= lastOffset; first += RUN) {
    const last = Math.min(first + RUN - 1, lastOffset)
    const isShort = first === 0
    const fitsTwoBlocks =
      publicKeyText.length >= BLOCK_BYTES && `${publicKeyText}${last}`.length <= LONGEST_TWO_BLOCKS
    if (isShort || !fitsTwoBlocks) {
      for (let offset = first; offset <= last; offset++) if (reachesLevel(offset)) return offset
      continue
    }
    findFast ??= fastSearch(publicKeyText, level)
    for (const candidate of findFast(first)) {
      if (candidate <= last && reachesLevel(candidate)) return candidate
    }
  }
  return undefined
}

/**
 * Hashes one run of offsets, four at a time, and names those that may reach the level. The key's text fills the
 * first of the two SHA-1 blocks and is hashed once for all offsets.
 */
function fastSearch(publicKeyText: string, level: number) {
  const { block, state, digest, compress } = createSha1Lanes()
  const fillBlock = (bytes: Buffer) => {
    for (let word = 0; word < 16; word++) block.fill(bytes.readInt32BE(4 * word), 4 * word, 4 * word + 4)
  }
  SHA1_START.forEach((word, index) => {
    state.fill(word, 4 * index, 4 * index + 4)
  })
  fillBlock(Buffer.from(publicKeyText.slice(0, BLOCK_BYTES)))
  compress()
  state.set(digest)

  const lastDigits = Int32Array.from({ length: RUN }, (_, offset) =>
    Buffer.from(String(offset).padStart(4, '0')).readInt32BE(),
  )
  const mask = firstWordMask(level)

  return function* candidates(first: number): Generator<number> {
    const text = publicKeyText + String(first / RUN)
    const length = text.length + 4
    const rest = Buffer.alloc(BLOCK_BYTES)
    rest.write(text.slice(BLOCK_BYTES))
    rest[length - BLOCK_BYTES] = 0x80
    rest.writeUInt32BE(8 * length, BLOCK_BYTES - 4)
    fillBlock(rest)

    // The four digits lie across two words of the block, unless they happen to fill one.
    const digitsAt = text.length - BLOCK_BYTES
    const at = 4 * Math.floor(digitsAt / 4)
    const shift = 8 * (digitsAt % 4)
    const before = block[at]!
    const behind = block[at + 4]!
    for (let offset = 0; offset < RUN; offset += 4) {
      for (let lane = 0; lane < 4; lane++) {
        const digits = lastDigits[offset + lane]!
        block[at + lane] = before | (digits >>> shift)
        block[at + 4 + lane] = behind | ((digits << 1) << (31 - shift))
      }
      compress()
      for (let lane = 0; lane < 4; lane++) {
        if ((digest[lane]! & mask) === 0) yield first + offset + lane
      }
    }
  }
}

/** The bits of a digest's first word that are zero at this level, each byte from its lowest bit. */
function firstWordMask(level: number): number {
  const bits = [0, 1, 2, 3].map((byte) => Math.min(Math.max(level - 8 * byte, 0), 8))
  return Buffer.from(bits.map((count) => 2 ** count - 1)).readInt32BE()
}
