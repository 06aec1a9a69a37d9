/*
 * Runs the reading of build stamps against real temporary folders, laid out like an installation.
 * One part checks which stamp is chosen, the other what the startup log says of the same
 * candidates.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { describeAppInfoStamps } from '../startup/diagnostics.ts'
import { appInfoToVersion, loadAppInfo, readAppInfoCandidates } from './build-stamp.ts'

/**
 * The format number can be replaced to get a stamp that must be refused: the check is strict, so
 * the text '2' fails as 1 does.
 */
const stamp = (patch: number, version: unknown = 2) =>
  JSON.stringify({ version, clientVersion: { major: 2, minor: 14, patch, timestamp: 5 } })

/** An installation with these stamps in its folder, its resources and its application. */
function install(...stamps: (string | undefined)[]): string {
  const root = mkdtempSync(join(tmpdir(), 'stamps-'))
  onTestFinished(() => rmSync(root, { recursive: true }))
  const application = join(root, 'resources/app')
  mkdirSync(application, { recursive: true })
  // The position decides the place, seen from resources/app: first the install root, then
  // resources, then the application. An undefined entry leaves its place without a file.
  for (const [place, text] of stamps.entries())
    if (text) writeFileSync(join(application, ['../..', '..', '.'][place]!, 'app-info.json'), text)
  return application
}

// In the second case the refused stamp has the highest patch, 9, so 2.14.1 is found only if the
// format is checked before versions are compared.
test.each([
  { when: 'an old one was left behind', stamps: [stamp(0), stamp(1), stamp(1)], found: '2.14.1' },
  { when: 'others are of no use', stamps: ['{', stamp(9, '2'), stamp(1)], found: '2.14.1' },
  { when: 'there is none', stamps: [undefined, stamp(9, 1)], found: null },
])('the newest stamp counts, also when $when', ({ stamps, found }) => {
  const application = install(...stamps)
  // A function, because the last case expects the throw inside `expect`.
  const version = () => appInfoToVersion(loadAppInfo(application)).toString()
  if (found) expect(version()).toBe(found)
  else expect(version).toThrow('app-info.json not found')
})

test('the log names each stamp, and warns when they differ', () => {
  const lines = (application: string) =>
    describeAppInfoStamps(readAppInfoCandidates(application)).map(({ level, text }) => `${level} ${text}`)
  expect(lines(install(stamp(0), stamp(1, 1), stamp(1)))).toEqual([
    expect.stringMatching(/^info \[app-info\] install-root: 2\.14\.0 \[5\] — .+app-info\.json$/),
    expect.stringContaining('resources: invalid (unsupported format)'),
    expect.stringContaining('application: 2.14.1 [5]'),
    expect.stringContaining('warn [app-info] WARNING: app-info.json stamps differ'),
  ])
  // With a single readable stamp there is nothing to differ from, so the warning is gone and one
  // line for each place remains.
  expect(lines(install(undefined, stamp(1)))).toHaveLength(3)
  expect(lines('/src/apps/desktop')).toEqual([])
})
