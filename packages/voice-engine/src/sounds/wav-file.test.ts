import { expect, test } from 'vitest'
import { temporaryFile, wavBytes } from './testing.ts'
import { decodeWavFile } from './wav-file.ts'

const bytesOf = (samples: Int16Array | Int32Array | Float32Array) => new Uint8Array(samples.buffer)

/** What people hear first, on the left and on the right. */
async function decode(bytes: Uint8Array): Promise<number[]> {
  const pieces = await Array.fromAsync(decodeWavFile(temporaryFile(bytes)))
  return pieces.flatMap((piece) => [...piece])
}

test.each([
  { what: '8 bits', bits: 8, data: new Uint8Array([0, 128, 192]), sounds: [-1, -1, 0, 0, 0.5, 0.5] },
  {
    what: '16 bits in stereo',
    channels: 2,
    data: bytesOf(new Int16Array([-32_768, 16_384])),
    sounds: [-1, 0.5],
  },
  {
    what: '24 bits',
    bits: 24,
    data: new Uint8Array([0, 0, 0x80, 0, 0, 0x40, 0xff, 0xff, 0xff]),
    sounds: [-1, -1, 0.5, 0.5, -(2 ** -23), -(2 ** -23)],
  },
  { what: '32 bits', bits: 32, data: bytesOf(new Int32Array([2 ** 30])), sounds: [0.5, 0.5] },
  {
    what: 'float, announced the long way, with samples that are none',
    code: 65_534,
    subCode: 3,
    bits: 32,
    data: bytesOf(new Float32Array([0.25, Number.NaN, -1e30])),
    sounds: [0.25, 0.25, 0, 0, -1, -1],
  },
  {
    what: 'half the rate, with a line between the samples',
    rate: 24_000,
    data: bytesOf(new Int16Array([0, 16_384])),
    sounds: [0, 0, 0.25, 0.25, 0.5, 0.5, 0.5, 0.5],
  },
  { what: 'no sound at all', data: new Uint8Array(), sounds: [] },
])('a WAV file with $what', async ({ sounds, ...wav }) => {
  expect(await decode(wavBytes(wav))).toEqual(sounds)
})

test('a long tone has no tick where its seconds meet', async () => {
  const samples = Int16Array.from({ length: 2.5 * 8000 }, (_, at) => 16_384 * Math.sin(at / 3))
  const heard = await decode(wavBytes({ rate: 8000, data: bytesOf(samples) }))
  const left = heard.filter((_, at) => at % 2 === 0)
  expect(left).toHaveLength(2.5 * 48_000)
  // From the last sample of the first second to the first one of the next, it goes in six equal steps.
  const steps = left.slice(47_995, 48_001).map((sample, at) => sample - left[47_994 + at]!)
  for (const step of steps) expect(step).toBeCloseTo((left[48_000]! - left[47_994]!) / 6, 5)
})

test.each([
  { what: 'anything else', bytes: Buffer.alloc(100, 'Ogg'), says: 'sounds.notWav' },
  {
    what: 'a packed one',
    bytes: wavBytes({ code: 85 }),
    says: 'sounds.codecUnsupported',
    cause: { code: 85 },
  },
  {
    what: 'one that is packed by its longer name',
    bytes: wavBytes({ code: 65_534, subCode: 2 }),
    says: 'sounds.codecUnsupported',
    cause: { code: 2 },
  },
  { what: 'one with 12 bits', bytes: wavBytes({ bits: 12 }), says: 'sounds.bitDepthUnsupported' },
  { what: 'six channels', bytes: wavBytes({ channels: 6 }), says: 'sounds.channelsUnsupported' },
  {
    what: 'a small one that would last for hours',
    bytes: wavBytes({ rate: 1, data: new Uint8Array(20_000) }),
    says: 'sounds.sampleRateUnsupported',
    cause: { rate: 1 },
  },
  { what: 'one that was cut off', bytes: wavBytes({ claimedBytes: 2 ** 31 }), says: 'sounds.incomplete' },
  { what: 'one without sound', bytes: wavBytes({}).subarray(0, 48), says: 'sounds.formatMissing' },
])('$what is refused in words that people get to read', async ({ bytes, says, cause }) => {
  await expect(decode(bytes)).rejects.toThrow(
    expect.objectContaining({ message: says, ...(cause && { cause }) }),
  )
})
