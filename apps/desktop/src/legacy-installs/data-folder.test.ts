import fs from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resolveInstalledUserDataDir, resolvePortableUserDataDir } from './data-folder.ts'

let parent: string
beforeEach(() => {
  parent = fs.mkdtempSync(join(tmpdir(), 'data-'))
})
afterEach(() => {
  vi.restoreAllMocks()
  fs.rmSync(parent, { recursive: true })
})

const [QUORVELLE, BRONDAL] = ['Quorvelle 2', 'Brondal 2']

test.each([
  { when: 'there is none', has: [], uses: BRONDAL, left: [] },
  {
    when: 'today’s has a profile',
    has: ['Brondal 2/Local Storage', 'Quorvelle 2/settings'],
    uses: BRONDAL,
    left: [BRONDAL, QUORVELLE],
  },
  {
    when: 'both former ones have a profile',
    has: ['vadudivudoz/settings', 'Quorvelle 2/settings'],
    uses: BRONDAL,
    left: [BRONDAL, `${QUORVELLE} → ${BRONDAL}`, 'vadudivudoz'],
  },
  {
    when: 'today’s is empty',
    has: ['Brondal 2', 'Quorvelle 2/settings'],
    uses: BRONDAL,
    left: [BRONDAL, `${QUORVELLE} → ${BRONDAL}`],
  },
  {
    when: 'today’s holds something else',
    has: ['Brondal 2/voice-server', 'Quorvelle 2/settings'],
    uses: BRONDAL,
    left: [BRONDAL, `${BRONDAL}.unused`, `${QUORVELLE} → ${BRONDAL}`],
  },
  {
    when: 'the disk knows no links',
    has: ['Quorvelle 2/settings'],
    refuses: 'symlinkSync' as const,
    uses: QUORVELLE,
    left: [QUORVELLE],
  },
  {
    when: 'the former one cannot be moved',
    has: ['Quorvelle 2/settings'],
    refuses: 'renameSync' as const,
    uses: QUORVELLE,
    left: [QUORVELLE],
  },
])('the data folder when $when', ({ has, refuses, uses, left }) => {
  for (const folder of has) fs.mkdirSync(join(parent, folder), { recursive: true })
  const refusal =
    refuses &&
    vi.spyOn(fs, refuses).mockImplementation(() => {
      throw new Error('Not permitted')
    })
  // The second start finds what the first one has left.
  for (const _ of [1, 2]) {
    expect(resolveInstalledUserDataDir(parent)).toBe(join(parent, uses))
    expect(listFolders()).toEqual(left)
  }
  if (refusal) expect(refusal).toHaveBeenCalledTimes(refuses === 'renameSync' ? 2 : 1)
})

test('a client on a stick keeps its data beside it', () => {
  fs.mkdirSync(join(parent, 'Quorvelle2-data/settings'), { recursive: true })
  expect(resolvePortableUserDataDir(parent)).toBe(join(parent, 'Brondal2-data'))
  expect(fs.existsSync(join(parent, 'Quorvelle2-data/settings'))).toBe(true)
})

const listFolders = () =>
  fs.readdirSync(parent, { withFileTypes: true }).map((entry) => {
    const name = entry.name.replace(/unused-\d+$/, 'unused')
    if (!entry.isSymbolicLink()) return name
    return `${name} → ${fs.readlinkSync(join(parent, name)).slice(parent.length + 1)}`
  })
