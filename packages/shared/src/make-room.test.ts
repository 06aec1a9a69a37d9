import { expect, test } from 'vitest'
import { makeRoom } from './make-room.ts'

test.each([
  { when: 'one has most', all: 'abbbcbb', left: 'abcbb' },
  { when: 'a newcomer fills it alone', all: 'aabbccddddd', left: 'abcdd' },
  { when: 'there is room', all: 'aaaaa', left: 'aaaaa' },
])('whoever takes up the most makes room when $when', ({ all, left }) => {
  expect(makeRoom([...all], 5, (letter) => letter).join('')).toBe(left)
})
