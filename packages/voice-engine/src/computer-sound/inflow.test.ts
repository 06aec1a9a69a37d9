import { expect, test } from 'vitest'
import { BLOCK_FRAMES, type Block, CHANNELS } from '../device.ts'
import { createInflow } from './inflow.ts'

const BLOCK_S = 0.01
const TAKEN_AT_ONCE = 2
const SECONDS = 40

test.each([
  { device: 'a fast device', speed: 1.002 },
  { device: 'a slow device', speed: 0.998 },
])('the sound of $device has no gap, and comes no later in the end', ({ speed }) => {
  const { hear, mix } = createInflow()
  const silence: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  const delays: number[] = []
  let heardAt = 1
  for (let now = 1; now < SECONDS; now += TAKEN_AT_ONCE * BLOCK_S) {
    // Each block says when it was heard.
    for (; heardAt <= now; heardAt += BLOCK_S / speed) hear(silence.slice().fill(heardAt))
    for (let taken = 0; taken < TAKEN_AT_ONCE; taken += 1) {
      const block = silence.slice()
      mix(block)
      delays.push(now - block[0]!)
    }
  }
  expect(Math.max(...delays.slice(10))).toBeLessThan(0.06)
})
