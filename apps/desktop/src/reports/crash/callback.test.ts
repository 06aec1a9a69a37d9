import { expect, test } from 'vitest'
import { readCrashCallback } from './callback.ts'
import {
  callbackWords,
  crashReporterCallbackPayload,
  failureWords,
  launcherWords,
  parseCliArgs,
  quoteCrashCmdArg,
} from './command-line.ts'

const DUMPS = '/home/ada/crash_dumps'
/** Its base64 ends in "=". */
const DUMP = `${DUMPS}/main 1.txt`
const inBase64 = (text: string) => Buffer.from(text).toString('base64')

test.each([
  { words: callbackWords(DUMP), outcome: { dumpPath: DUMP } },
  { words: ['success=true', 'dump_path=eA==', `dump_path=${inBase64(DUMP)}`], outcome: { dumpPath: DUMP } },
  { words: failureWords('Die Platte ist voll'), outcome: { error: 'Die Platte ist voll' } },
  { words: ['success=0', 'error=disk full!'], outcome: { error: 'disk full!' } },
  { words: ['success=1', 'and', 'more'], outcome: { reason: 'crash.dumpPathMissing' } },
  { words: ['success=1', 'dump_path='], outcome: { reason: 'crash.dumpFileMissing' } },
  { words: [], outcome: { reason: 'crash.invalidParams' } },
  // A link may have smuggled it in, and a dump is changed before it is shown.
  {
    words: ['success=1', `dump_path=${inBase64(`${DUMPS}/../diary.txt`)}`],
    outcome: { reason: 'crash.invalidParams' },
  },
])('the crash window tells of $outcome', ({ words, outcome }) => {
  expect(readCrashCallback(words, DUMPS)).toEqual(outcome)
})

test.each([
  {
    when: 'a checkout',
    argv: ['/usr/bin/node', '/src/main.ts', '--headless', 'brd://join'],
    words: ['/usr/bin/node', '--disable-sigusr1', '/src/main.ts', '--headless'],
  },
  { when: 'an installed program', argv: ['/opt/brondal', '/opt/brondal'], words: [process.execPath] },
])('$when starts again for the crash window', ({ argv, words }) => {
  expect(launcherWords(argv)).toEqual(words)
  const crashStart = parseCliArgs([...argv, ...callbackWords(DUMP)])
  expect(crashReporterCallbackPayload(crashStart)).toEqual(callbackWords(DUMP).slice(1))
})

test.each([
  ['plain', 'plain'],
  ['', '""'],
  ['C:\\My Programs\\node.exe', '"C:\\My Programs\\node.exe"'],
  ['say "hi"', '"say \\"hi\\""'],
])('the word %s is quoted as %s', (word, quoted) => {
  expect(quoteCrashCmdArg(word)).toBe(quoted)
})
