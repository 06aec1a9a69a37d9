import { expect, test } from 'vitest'
import { visibleName } from './file-names.ts'

test.each([
  { what: 'a program that poses as a song', name: 'song\u202E3pm.exe', shown: 'song3pm.exe' },
  { what: 'what only looks like another name', name: '\u200Esong\u200D\u2060.mp\u200C3', shown: 'song.mp3' },
  { what: 'what is hidden twice', name: 'song\u2060\u200D cafe\u034F\u0301', shown: 'song caf\u00E9' },
  { what: 'an ending out of view', name: `song.mp3${'\u2003'.repeat(99)}.exe`, shown: 'song.mp3 .exe' },
  { what: 'a Persian word', name: 'می\u200Cروم.mp3', shown: 'می\u200Cروم.mp3' },
  {
    what: 'emoji',
    name: '👨\u200D👩\u200D👧 ❤\uFE0F 1\uFE0F\u20E3',
    shown: '👨\u200D👩\u200D👧 ❤\uFE0F 1\uFE0F\u20E3',
  },
])('$what is shown as it is', ({ name, shown }) => {
  expect(visibleName(name)).toBe(shown)
})
