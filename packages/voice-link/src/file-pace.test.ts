import { expect, test } from 'vitest'
import { createFilePace } from './file-pace.ts'

const SECONDS = 60
const STEP_MS = 20
const PACKET = { bytes: 1448, head: 40 }

/** A minute of somebody who talks while a file goes up by the same line, on a clock of its own. */
function sendBeside({ line, speech }: { line: number; speech: number }) {
  const pace = createFilePace()
  const waitsMs: number[] = []
  const due: { at: number; bytes: number }[] = []
  let isFreeAt = 0
  let came = 0
  const send = (bytes: number, now: number) => {
    isFreeAt = Math.max(isFreeAt, now) + (bytes * 8) / line
  }
  for (let now = 1; now < SECONDS * 1000; now += 1) {
    while (due[0] && due[0].at <= now) {
      const { bytes } = due.shift()!
      came += bytes
      pace.came(bytes, now)
    }
    if (now % STEP_MS === 0) {
      waitsMs.push(Math.max(0, isFreeAt - now))
      send((speech * STEP_MS) / 8, now)
    }
    for (let room = pace.room(now); room > 0; room = pace.room(now)) {
      const bytes = Math.min(Math.floor(room), PACKET.bytes)
      pace.sent(bytes, now)
      send(bytes + PACKET.head, now)
      due.push({ at: isFreeAt + 30, bytes })
    }
  }
  waitsMs.sort((one, other) => one - other)
  return { fileKbit: (came * 8) / SECONDS / 1000, waitMs: waitsMs[Math.floor(waitsMs.length * 0.95)]! }
}

test.each([
  { line: 128, speech: 91, leastKbit: 25, waitMs: 200 },
  { line: 1000, speech: 91, leastKbit: 800, waitMs: 100 },
  { line: 100_000, speech: 91, leastKbit: 80_000, waitMs: 100 },
])('beside a file, $line kbit/s have room for what people say', ({ leastKbit, waitMs, ...line }) => {
  const sent = sendBeside(line)
  expect(sent.waitMs).toBeLessThanOrEqual(waitMs)
  expect(sent.fileKbit).toBeGreaterThanOrEqual(leastKbit)
})
