import { OpusErrorCode } from './constants.ts'
import type { OpusModule } from './module.ts'

/** What libopus has refused. */
export class OpusError extends Error {
  override readonly name = 'OpusError'
  readonly code: number
  readonly codeName: keyof typeof OpusErrorCode | undefined
  readonly operation: string

  constructor(opus: OpusModule, operation: string, code: number) {
    super(`libopus ${operation} failed (${code}): ${readText(opus, opus.opus_strerror(code))}`)
    this.code = code
    this.operation = operation
    const names = Object.keys(OpusErrorCode) as (keyof typeof OpusErrorCode)[]
    this.codeName = names.find((name) => OpusErrorCode[name] === code)
  }
}

function readText(opus: OpusModule, address: number): string {
  const bytes = new Uint8Array(opus.memory.buffer, address)
  return new TextDecoder().decode(bytes.subarray(0, bytes.indexOf(0)))
}
