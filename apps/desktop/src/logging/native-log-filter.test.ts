import { expect, test } from 'vitest'
import { createNativeLogFilter } from './native-log-filter.ts'

const AUDIO = 1
const [INFO, WARN] = [2, 3]

test.each([
  { category: 6, level: 0, message: '[voice-rx] 20 packets', kept: true },
  { category: AUDIO, level: WARN, message: 'Finished buffering', kept: false },
  { category: AUDIO, level: WARN, message: 'Something is odd', kept: true },
  { category: AUDIO, level: INFO, message: 'Something is new', kept: false },
  { category: AUDIO, level: INFO, message: 'Opened default device', kept: true },
  { category: AUDIO, level: INFO, message: 'Reopened it', kept: false },
  { category: 6, level: INFO, message: 'A detail', kept: false },
  { category: 6, level: WARN, message: 'A warning', kept: true },
  { category: 2, level: INFO, message: 'Connected', kept: true },
  { category: 2, level: INFO, message: 'Deallocated a connection', kept: false },
  { category: 2, level: 1, message: 'A detail', kept: false },
])(
  '"$message" of category $category at level $level is kept: $kept',
  ({ category, level, message, kept }) => {
    expect(createNativeLogFilter()(category, level, message)).toBe(kept)
  },
)

test('each client may be heard to begin and stop three times in ten minutes', () => {
  const shouldKeep = createNativeLogFilter()
  const minutes = (count: number) => 1_000_000 + count * 60_000
  const turn = (client: number, at: number) =>
    ['stopped to playing', 'playing to buffering', 'playing to stopped']
      .map((change) => shouldKeep(AUDIO, INFO, `Client ${client} state changed from ${change}`, minutes(at)))
      .join(' ')

  const whole = 'true false true'
  const none = 'false false false'
  expect([0, 1, 2, 9].map((at) => turn(7, at))).toEqual([whole, whole, whole, none])
  expect(turn(8, 9)).toBe(whole)
  expect(turn(7, 10)).toBe(whole)
})
