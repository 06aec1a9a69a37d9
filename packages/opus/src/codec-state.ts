import { ensure, validateInteger } from './checks.ts'
import { OpusError } from './error.ts'
import type { OpusModule } from './module.ts'

/** An encoder or decoder of libopus, with memory of its own for what goes in and comes out. */
export class CodecState {
  readonly pcm: Scratch
  readonly packet: Scratch
  readonly #opus: OpusModule
  readonly #kind: 'encoder' | 'decoder'
  /** The values of a request, or libopus's answer. */
  readonly #valuesAt: number
  #address = 0

  constructor(opus: OpusModule, kind: 'encoder' | 'decoder', create: (errorAt: number) => number) {
    this.#opus = opus
    this.#kind = kind
    this.pcm = new Scratch(opus)
    this.packet = new Scratch(opus)
    this.#valuesAt = checkedMalloc(opus, 2 * Int32Array.BYTES_PER_ELEMENT)
    this.#address = create(this.#valuesAt)
    const code = this.#values()[0]!
    if (this.#address !== 0 && code === 0) return
    opus.free(this.#valuesAt)
    throw new OpusError(opus, kind === 'encoder' ? 'createEncoder' : 'createDecoder', code)
  }

  get address(): number {
    this.ensureLive()
    return this.#address
  }

  ensureLive(): void {
    ensure(this.#address !== 0, `Opus${this.#kind === 'encoder' ? 'Encoder' : 'Decoder'} has been freed`)
  }

  /** Tells libopus a whole number, by one of the requests that take nothing else. */
  set(request: number, value: number, requests: ReadonlySet<number>): void {
    const operation = `${this.#kind}Ctl`
    this.ensureLive()
    validateInteger('request', request)
    validateInteger('value', value)
    ensure(requests.has(request), `${operation} only supports integer setter requests`)
    this.#values()[0] = value
    this.#request(request, operation)
  }

  /** Asks libopus for one number. */
  get(request: number, operation: string): number {
    this.ensureLive()
    const answerAt = this.#valuesAt + Int32Array.BYTES_PER_ELEMENT
    this.#values()[0] = answerAt
    this.#request(request, operation)
    return this.#values()[1]!
  }

  /** What libopus answers, unless that is an error. */
  check(result: number, operation: string): number {
    if (result < 0) throw new OpusError(this.#opus, operation, result)
    return result
  }

  free(): void {
    if (this.#address === 0) return
    this.pcm.free()
    this.packet.free()
    this.#opus.free(this.#valuesAt)
    this.#opus[`opus_${this.#kind}_destroy`](this.#address)
    this.#address = 0
  }

  #request(request: number, operation: string): void {
    this.check(this.#opus[`opus_${this.#kind}_ctl`](this.address, request, this.#valuesAt), operation)
  }

  #values = () => new Int32Array(this.#opus.memory.buffer, this.#valuesAt, 2)
}

/** Grows with what it has to hold, and never shrinks. */
class Scratch {
  readonly #opus: OpusModule
  #address = 0
  #bytes = 0

  constructor(opus: OpusModule) {
    this.#opus = opus
  }

  /** Answers where there is room for so many bytes. */
  ensure(bytes: number): number {
    if (bytes > this.#bytes) {
      const address = checkedMalloc(this.#opus, bytes)
      this.free()
      this.#address = address
      this.#bytes = bytes
    }
    return this.#address
  }

  put(bytes: Uint8Array): number {
    const address = this.ensure(bytes.length)
    new Uint8Array(this.#opus.memory.buffer, address, bytes.length).set(bytes)
    return address
  }

  free(): void {
    this.#opus.free(this.#address)
    this.#address = this.#bytes = 0
  }
}

function checkedMalloc(opus: OpusModule, bytes: number): number {
  const address = opus.malloc(bytes)
  if (address === 0) throw new Error(`The codec has no memory left for ${bytes} bytes`)
  return address
}
