import { chmodSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { findChromium } from './find.ts'
import { profilePlace } from './profile-place.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'programs-'))

afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

test.runIf(process.platform === 'linux')(
  'a Chromium that Ubuntu shuts in is the last choice, and keeps its profile where it can reach it',
  () => {
    const place = (name: string) => path.join(folder, name)
    vi.stubEnv('BRONDAL_CHROMIUM', '')
    vi.stubEnv('PATH', folder)
    writeFileSync(place('snap'), '', { mode: 0o755 })
    symlinkSync('snap', place('chromium'))
    writeFileSync(place('chromium-browser'), 'exec /snap/bin/chromium "$@"', { mode: 0o755 })
    expect(findChromium()).toBe(place('chromium'))
    expect(profilePlace('/home/ada/.config/profile')).toMatch(
      /snap\/chromium\/common\/home\/ada\/.config\/profile$/,
    )

    writeFileSync(place('google-chrome'), '', { mode: 0o755 })
    expect(findChromium()).toBe(place('google-chrome'))
    expect(profilePlace('/home/ada/.config/profile')).toBe('/home/ada/.config/profile')

    // May be run, but not read.
    chmodSync(place('google-chrome'), 0o111)
    expect(findChromium()).toBe(place('google-chrome'))
  },
)
