import { expect, test } from 'vitest'
import { eachArrival } from './arrival-report.ts'
import { createArrivals } from './arrivals.ts'

test.each<{ when: string; came: [number: number, atMs: number][]; told: Record<number, number | undefined> }>(
  [
    {
      when: 'some are missing where the numbers begin again',
      came: [
        [0xfffe, 1000],
        [1, 1020.5],
      ],
      told: { 65534: 1000, 65535: undefined, 0: undefined, 1: 1020.5 },
    },
    {
      when: 'they overtake each other',
      came: [
        [7, 1000],
        [9, 1010],
        [8, 1300],
      ],
      told: { 7: 1000, 8: 1300, 9: 1010 },
    },
  ],
)('a page learns when its packets came if $when', ({ came, told }) => {
  const arrivals = createArrivals()
  for (const [number, atMs] of came) arrivals.came(number, atMs)
  expect(readAll(arrivals)).toEqual(new Map(Object.entries(told).map(([number, at]) => [Number(number), at])))
  expect(readAll(arrivals).size).toBe(0)
})

test('what was told to be missing is told again when it comes, and thousands at once fit into packets', () => {
  const arrivals = createArrivals()
  arrivals.came(1, 10)
  arrivals.came(3, 11)
  expect(readAll(arrivals).get(2)).toBeUndefined()
  arrivals.came(2, 90)
  expect(readAll(arrivals).get(2)).toBe(90)
  for (let number = 4; number < 1000; number += 1) arrivals.came(number, 100 + number)
  const told = readAll(arrivals)
  expect([told.size, told.get(999)]).toEqual([996, 1099])
})

function readAll(arrivals: ReturnType<typeof createArrivals>) {
  const told = new Map<number, number | undefined>()
  const packet = Buffer.alloc(1600)
  for (let bytes = arrivals.write(packet, 1); bytes > 0; bytes = arrivals.write(packet, 1)) {
    expect(bytes).toBeLessThan(1200)
    expect(bytes).toBe((packet.readUInt16BE(2) + 1) * 4)
    eachArrival(packet, 0, bytes, (number, atMs) => void told.set(number, atMs))
  }
  return told
}
