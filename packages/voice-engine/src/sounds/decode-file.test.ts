import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { decodeSoundFile } from './decode-file.ts'
import { temporaryFile, wavBytes } from './testing.ts'

const HERTZ = 440

/** The left side of a file that lasts half a second. */
async function decode(path: string): Promise<Float32Array> {
  const pieces = await Array.fromAsync(decodeSoundFile(path))
  return pieces[0]!.filter((_, at) => at % 2 === 0)
}

test.each(['tone.mp3', 'tone.ogg'])('%s sounds as high and as long as it was', async (name) => {
  const heard = await decode(join(import.meta.dirname, '../testing', name))
  expect(heard.length / 48_000).toBeCloseTo(0.5, 0)
  const middle = heard.subarray(4_800, 4_800 + 9_600)
  const waves = middle.filter((sample, at) => at > 0 && sample >= 0 && middle[at - 1]! < 0).length
  expect(waves / 0.2).toBeCloseTo(HERTZ, -1.5)
})

test.each([
  { what: 'ends before it begins', bytes: Buffer.from('ID3') },
  { what: 'only looks like one', bytes: Buffer.from(`OggS${'?'.repeat(5000)}`) },
])('a packed file that $what is refused in words', async ({ bytes }) => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  await expect(decode(temporaryFile(bytes))).rejects.toThrow('sounds.unplayable')
})

test('of a song that tells of something, people hear the first minute', async () => {
  const song = temporaryFile(wavBytes({ rate: 8000, bits: 8, data: new Uint8Array(61 * 8000) }))
  expect(await Array.fromAsync(decodeSoundFile(song))).toHaveLength(60)
})
