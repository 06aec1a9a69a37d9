import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { FRAME_SAMPLES } from '../sound.ts'
import { mp3Of } from '../testing/mp3.ts'
import { createMp3Sound } from './sound.ts'

test('what is no sound is passed over, a little at a time and without a word', async () => {
  const complaint = vi.spyOn(console, 'error')
  onTestFinished(() => complaint.mockRestore())
  const tone = mp3Of([{ hertz: 1000, ms: 1000 }])
  const pieces = [tone, Buffer.alloc(100_000, 'x'), tone]
  const sound = createMp3Sound(async () => pieces.shift() ?? null)
  const frame = new Float32Array(FRAME_SAMPLES)
  const turns: string[] = []
  for (let outcome = sound.read(frame); outcome !== 'has ended'; outcome = sound.read(frame)) {
    if (turns.at(-1) !== outcome || outcome === 'waits') turns.push(outcome)
    await nextTurn()
  }
  sound.close()
  expect(turns.lastIndexOf('sounds') - turns.indexOf('sounds')).toBeGreaterThan(10)
  expect(complaint).not.toHaveBeenCalled()
})
