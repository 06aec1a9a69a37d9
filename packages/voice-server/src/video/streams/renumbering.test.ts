import { expect, test } from 'vitest'
import { createRenumbering, LEFT_OUT } from './renumbering.ts'

type Step = [number: number, isWanted: boolean, place: number]

test.each<{ when: string; steps: Step[] }>([
  {
    when: 'the numbers begin again',
    steps: [
      [0xfffe, true, 0],
      [0xffff, false, LEFT_OUT],
      [0, true, 1],
      [1, true, 2],
    ],
  },
  {
    when: 'one comes late, and another twice',
    steps: [
      [10, true, 0],
      [12, true, 2],
      [13, false, LEFT_OUT],
      [11, false, 1],
      [12, false, 2],
      [13, true, LEFT_OUT],
      [14, true, 3],
    ],
  },
  {
    when: 'one is from long ago, or from before the beginning',
    steps: [
      [5000, true, 0],
      [4999, true, LEFT_OUT],
      [3000, true, LEFT_OUT],
      [5001, true, 1],
    ],
  },
  {
    when: 'they leap',
    steps: [
      [10, true, 0],
      [20_000, true, 1],
      [19_999, true, LEFT_OUT],
    ],
  },
])('nobody sees what was left out when $when', ({ steps }) => {
  const numbers = createRenumbering(0x10000)
  numbers.restart(steps[0]![0])
  expect(steps.map(([number, isWanted]) => numbers.take(number, isWanted))).toEqual(
    steps.map(([, , place]) => place),
  )
})
