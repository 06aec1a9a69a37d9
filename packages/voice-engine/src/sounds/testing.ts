import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'

type Wav = {
  code?: number
  subCode?: number
  channels?: number
  rate?: number
  bits?: number
  data?: Uint8Array
  /** What the file says of its sound, where that differs. */
  claimedBytes?: number
}

/** A WAV file with a few more chunks than it needs. */
export function wavBytes({
  code = 1,
  subCode,
  channels = 1,
  rate = 48_000,
  bits = 16,
  data = new Uint8Array(200),
  claimedBytes = data.length,
}: Wav): Uint8Array {
  const format = Buffer.alloc(subCode === undefined ? 16 : 40)
  format.writeUInt16LE(code, 0)
  format.writeUInt16LE(channels, 2)
  format.writeUInt32LE(rate, 4)
  format.writeUInt16LE(bits, 14)
  if (subCode !== undefined) format.writeUInt16LE(subCode, 24)
  const odd = chunk('LIST', Buffer.from('odd'))
  const sound = chunk('data', data, claimedBytes)
  return Buffer.concat([Buffer.from('RIFF....WAVE'), odd, chunk('fmt ', format), sound])
}

function chunk(name: string, bytes: Uint8Array, claimedBytes = bytes.length): Buffer {
  const head = Buffer.from(`${name}....`)
  head.writeUInt32LE(claimedBytes, 4)
  return Buffer.concat([head, bytes, Buffer.alloc(bytes.length % 2)])
}

/** Gone when the test is over. */
export function temporaryFile(bytes: Uint8Array): string {
  const folder = mkdtempSync(join(tmpdir(), 'sounds-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const path = join(folder, 'sound.wav')
  writeFileSync(path, bytes)
  return path
}
