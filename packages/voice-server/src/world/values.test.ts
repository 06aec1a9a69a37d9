import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { decodeCommand } from '@brondal/voice-link/command-text.ts'
import { expect, test } from 'vitest'
import { cleanText } from '../studio/mp3/tag.ts'
import { readNickname } from './nicknames.ts'
import { filledText, shortText } from './values.ts'

setFlagsFromString('--expose-gc')
const collectGarbage = runInNewContext('gc') as () => void

const WORDS = 'words-that-the-server-remembers'
const MANY = 1_000_000

test.each([
  { what: 'the start of a text', read: () => shortText(WORDS + 'x'.repeat(MANY), 100) },
  { what: 'a text behind blanks', read: () => filledText(' '.repeat(MANY) + WORDS, 'text', 100) },
  { what: 'a nickname', read: () => readNickname(WORDS + 'x'.repeat(MANY)) },
  { what: 'the title of a song', read: () => cleanText(WORDS + 'x'.repeat(MANY)) },
  { what: 'a word of a line', read: () => decodeCommand(`a b=${WORDS} c=${'x'.repeat(MANY)}`).rows[0]!.b },
])('$what keeps nothing else in memory', ({ read }) => {
  collectGarbage()
  const before = process.memoryUsage().heapUsed
  const remembered = Array.from({ length: 50 }, read)
  collectGarbage()
  expect(process.memoryUsage().heapUsed - before).toBeLessThan((remembered.length * MANY) / 10)
})
