import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { Version } from '../application/version.ts'
import { removeStaleUpdateFiles } from './stale-files.ts'

const folder = mkdtempSync(join(tmpdir(), 'stale-'))
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test('what old updates have left goes, but nothing that may still be in use', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const [archives, temporary] = [join(folder, 'archives'), join(folder, 'temporary')]
  const unpacked = (name: string, patch?: number) => {
    mkdirSync(join(temporary, name), { recursive: true })
    const stamp = { clientVersion: { major: 2, minor: 0, patch } }
    if (patch !== undefined) writeFileSync(join(temporary, name, 'app-info.json'), JSON.stringify(stamp))
  }
  mkdirSync(archives)
  for (const name of ['beta_2_0_0_0.tar', 'release_2_0_2_0.tar', 'notes.txt'])
    writeFileSync(join(archives, name), '')
  unpacked('brd2_update_older', 0)
  unpacked('brd2_update_running', 1)
  unpacked('brd2_update_own', 0)
  unpacked('brd2_update_unknown')
  unpacked('brd2-update-scripts')
  unpacked('somebody-else', 0)
  writeFileSync(join(temporary, 'brd2_update_file'), '')
  const own = new Set([join(archives, 'release_2_0_2_0.tar'), join(temporary, 'brd2_update_own')])
  const cleanUp = () => removeStaleUpdateFiles(archives, { current: new Version(2, 0, 1), own, temporary })

  // Other users may have laid it there, with links to our files.
  const everything = readdirSync(temporary)
  const user = vi.spyOn(process, 'getuid').mockReturnValue(4711)
  await cleanUp()
  expect(readdirSync(temporary)).toEqual(everything)
  user.mockRestore()

  await cleanUp()
  expect(readdirSync(archives)).toEqual(['notes.txt', 'release_2_0_2_0.tar'])
  const others = ['brd2_update_file', 'brd2_update_own', 'somebody-else']
  expect(readdirSync(temporary).sort()).toEqual(
    [...others, 'brd2-update-scripts', 'brd2_update_running', 'brd2_update_unknown'].sort(),
  )

  const tomorrow = Date.now() + 25 * 3_600_000
  vi.spyOn(Date, 'now').mockReturnValue(tomorrow)
  await cleanUp()
  expect(readdirSync(temporary).sort()).toEqual(others)
})
