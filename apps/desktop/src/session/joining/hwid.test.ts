import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

let settings: string
beforeEach(() => {
  settings = mkdtempSync(join(tmpdir(), 'hwid-'))
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => {
  rmSync(settings, { recursive: true })
  vi.restoreAllMocks()
})

/** A start of the application: it knows nothing of the runs before. */
async function start() {
  vi.resetModules()
  const { getInstallationHwid, loadInstallationHwid } = await import('./hwid.ts')
  const hwid = loadInstallationHwid(settings)
  expect(getInstallationHwid()).toBe(hwid)
  return hwid
}

const KNOWN = `${'0a'.repeat(16)},${'f1'.repeat(16)}`

test.each([
  { when: 'there is none', stored: undefined, kept: false, setAside: 0 },
  { when: 'it is there', stored: JSON.stringify({ hwid: KNOWN }), kept: true, setAside: 0 },
  {
    when: 'it is malformed',
    stored: JSON.stringify({ hwid: KNOWN.toUpperCase() }),
    kept: false,
    setAside: 0,
  },
  { when: 'the file is broken', stored: '{"hwid', kept: false, setAside: 1 },
])(
  'the id of the installation lasts from its first start on, when $when',
  async ({ stored, kept, setAside }) => {
    if (stored) writeFileSync(join(settings, 'hwid.json'), stored)
    const hwid = await start()
    expect(hwid).toMatch(/^[0-9a-f]{32},[0-9a-f]{32}$/)
    expect(hwid === KNOWN).toBe(kept)
    expect(await start()).toBe(hwid)
    expect(JSON.parse(readFileSync(join(settings, 'hwid.json'), 'utf8'))).toEqual({ hwid })
    expect(readdirSync(settings).filter((name) => name.includes('.corrupt.'))).toHaveLength(setAside)
  },
)
