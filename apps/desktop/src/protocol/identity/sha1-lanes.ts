/**
 * SHA-1 over four blocks at once, one in each lane of the processor's vector registers. JavaScript has no words
 * for that, so this writes the WebAssembly module for it, one instruction after another.
 */
type Sha1Lanes = {
  /** Word w of lane l stands at 4 * w + l, here and below. A block has 16 words. */
  block: Int32Array
  /** The five words from which the hashing goes on. */
  state: Int32Array
  /** The five words after the block. */
  digest: Int32Array
  compress(): void
}

/** Node.js brings it along, but its types come only together with those of a whole browser. */
declare const WebAssembly: {
  Module: new (bytes: Uint8Array) => object
  Instance: new (module: object) => { exports: { memory: { buffer: ArrayBuffer }; compress(): void } }
}

export const SHA1_START = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0]

export function createSha1Lanes(): Sha1Lanes {
  const { exports } = new WebAssembly.Instance(new WebAssembly.Module(moduleBytes()))
  const { buffer } = exports.memory
  return {
    block: new Int32Array(buffer, BLOCK_AT, 16 * 4),
    state: new Int32Array(buffer, STATE_AT, 5 * 4),
    digest: new Int32Array(buffer, DIGEST_AT, 5 * 4),
    compress: exports.compress,
  }
}

const VECTOR_BYTES = 16
const BLOCK_AT = 0
const STATE_AT = BLOCK_AT + 16 * VECTOR_BYTES
const DIGEST_AT = STATE_AT + 5 * VECTOR_BYTES

// The function's variables: a ring of 16 message words, the five words of the state, and one for rotations.
const word = (index: number) => index & 15
const STATE = [16, 17, 18, 19, 20]
const ROTATED = 21
const VARIABLES = 22

const get = (variable: number) => [0x20, variable]
const set = (variable: number) => [0x21, variable]
const setAndKeep = (variable: number) => [0x22, variable]
const i32 = (value: number) => [0x41, value]
const load = (address: number) => [...i32(0), 0xfd, 0x00, 4, ...unsigned(address)]
const store = (address: number) => [0xfd, 0x0b, 4, ...unsigned(address)]
const everyLane = (value: number) => {
  const bytes = [value, value >>> 8, value >>> 16, value >>> 24].map((byte) => byte & 0xff)
  return [0xfd, 0x0c, ...bytes, ...bytes, ...bytes, ...bytes]
}
const OR = [0xfd, 0x50]
const XOR = [0xfd, 0x51]
/** Takes the first value's bits where the third has ones, else the second's. */
const SELECT = [0xfd, 0x52]
const SHIFT_LEFT = [0xfd, 0xab, 0x01]
const SHIFT_RIGHT = [0xfd, 0xad, 0x01]
const ADD = [0xfd, 0xae, 0x01]
const END = 0x0b

function rotateLeft(bits: number): number[] {
  const left = [...setAndKeep(ROTATED), ...i32(bits), ...SHIFT_LEFT]
  return [...left, ...get(ROTATED), ...i32(32 - bits), ...SHIFT_RIGHT, ...OR]
}

type Mix = (b: number, c: number, d: number) => number[]
const choose: Mix = (b, c, d) => [...get(c), ...get(d), ...get(b), ...SELECT]
const parity: Mix = (b, c, d) => [...get(b), ...get(c), ...XOR, ...get(d), ...XOR]
const majority: Mix = (b, c, d) => [...get(c), ...get(b), ...get(b), ...get(d), ...XOR, ...SELECT]
const STAGES: [Mix, number][] = [
  [choose, 0x5a827999],
  [parity, 0x6ed9eba1],
  [majority, 0x8f1bbcdc],
  [parity, 0xca62c1d6],
]

function compressCode(): number[] {
  const code: number[] = []
  for (let index = 0; index < 16; index++) code.push(...load(BLOCK_AT + index * VECTOR_BYTES), ...set(index))
  for (const [index, variable] of STATE.entries()) {
    code.push(...load(STATE_AT + index * VECTOR_BYTES), ...set(variable))
  }
  let [a, b, c, d, e] = STATE
  for (let round = 0; round < 80; round++) {
    if (round >= 16) code.push(...nextWord(round))
    const [mix, constant] = STAGES[Math.floor(round / 20)]!
    // What the round before has only just made comes last, so that the processor need not wait for it.
    code.push(...get(e!), ...get(word(round)), ...ADD, ...everyLane(constant), ...ADD)
    code.push(...mix(b!, c!, d!), ...ADD, ...get(a!), ...rotateLeft(5), ...ADD, ...set(e!))
    code.push(...get(b!), ...rotateLeft(30), ...set(b!))
    ;[a, b, c, d, e] = [e, a, b, c, d]
  }
  for (const [index, variable] of [a, b, c, d, e].entries()) {
    code.push(...i32(0), ...load(STATE_AT + index * VECTOR_BYTES), ...get(variable!), ...ADD)
    code.push(...store(DIGEST_AT + index * VECTOR_BYTES))
  }
  return [...code, END]
}

function nextWord(round: number): number[] {
  const mixed = [3, 8, 14].flatMap((back) => [...get(word(round - back)), ...XOR])
  return [...get(word(round)), ...mixed, ...rotateLeft(1), ...set(word(round))]
}

function moduleBytes(): Uint8Array {
  const V128 = 0x7b
  const body = [1, VARIABLES, V128, ...compressCode()]
  const exported = (name: string, kind: number) => [name.length, ...Buffer.from(name), kind, 0]
  return Uint8Array.from([
    ...[0, ...Buffer.from('asm'), 1, 0, 0, 0],
    ...section(1, [1, 0x60, 0, 0]),
    ...section(3, [1, 0]),
    ...section(5, [1, 0, 1]),
    ...section(7, [2, ...exported('memory', 2), ...exported('compress', 0)]),
    ...section(10, [1, ...unsigned(body.length), ...body]),
  ])
}

function section(id: number, content: number[]): number[] {
  return [id, ...unsigned(content.length), ...content]
}

/** WebAssembly's own form of whole numbers: seven bits a byte, lowest first. */
function unsigned(value: number): number[] {
  return value < 0x80 ? [value] : [(value & 0x7f) | 0x80, ...unsigned(value >>> 7)]
}
