/*
 * Writes a made-up update log, sets how old it looks, and lets the reporter read it twice, so that
 * each case shows what people are told and that the second pass stays silent. The cases overwrite
 * the same log in one shared temporary folder, which goes when the last has run.
 */
import { mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { reportLinuxUpdateApplyOutcome } from './last-update.ts'

const folder = mkdtempSync(join(tmpdir(), 'last-update-'))
afterAll(() => rmSync(folder, { recursive: true }))

const start = (run: number) => `[2026-01-01 12:00:00] === update-apply start run=${run} mode=folder ===\n`
const failed = (run: number) => `[2026-01-01 12:00:09] RESULT run=${run} status=failed code=126 stage=auth\n`
const ok = (run: number) => `[2026-01-01 12:00:09] RESULT run=${run} status=ok\n`

// Run 12 must not count as the result of run 1, although its number begins alike. The last case
// adds 80,000 bytes, more than the 64 KiB that are read from the end, so its start line is out of
// reach and the run counts as none.
test.each([
  { when: 'there was none', log: '\n' },
  { when: 'it went well', log: start(1) + failed(1) + start(2) + ok(2) },
  { when: 'it failed', log: start(1) + ok(1) + start(2) + failed(2), tells: { code: 126, stage: 'auth' } },
  { when: 'only another one has a result', log: start(1) + ok(12), age: 11, tells: { status: 'incomplete' } },
  { when: 'it may still run', log: start(1), age: 9 },
  { when: 'it was long ago', log: start(1) + failed(1) + 'cp: '.repeat(20_000) },
])('people hear once of the last update, if at all, when $when', async ({ log, age = 0, tells }) => {
  const path = join(folder, 'update-apply.log')
  writeFileSync(path, log)
  // `utimesSync` takes seconds, hence minutes times 60. An unfinished run is told of after ten
  // minutes: at age 11 people hear of it, at age 9 not yet.
  const changedAt = Date.now() / 1000 - age * 60
  utimesSync(path, changedAt, changedAt)
  const told: object[] = []
  // The first pass appends the acknowledgement that keeps the second one quiet.
  for (const _ of [1, 2]) await reportLinuxUpdateApplyOutcome(path, false, (outcome) => told.push(outcome))
  expect(told).toEqual(tells ? [expect.objectContaining(tells)] : [])
  expect(readFileSync(path, 'utf8').startsWith(log)).toBe(true)
})
