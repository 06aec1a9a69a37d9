/*
 * Checks the loader of native modules against a fresh temporary folder, which BRD_NATIVE_DIR puts
 * first in the search. placeModule writes small JavaScript packages there under the modules' file
 * names, so that require runs plain code. The loader keeps a connection module for the whole
 * process once it has loaded, so the cases in which it fails must stand before the test in which
 * it succeeds: after that they would get the kept result.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyNativeAudioBackendsToModule, setNativeAudioBackendPreferences } from './audio-backends.ts'
import { candidateNativeDirs } from './folders.ts'
import { CONNECTION_NODE, DNS_NODE, loadNativeConnection, tryLoadAddon } from './load.ts'

let folder: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'brondal-natives-'))
  vi.stubEnv('BRD_NATIVE_DIR', folder)
  // The loader writes to this variable itself. Because it is stubbed here, unstubAllEnvs also
  // undoes what the loader wrote.
  vi.stubEnv('LD_LIBRARY_PATH', '/elsewhere')
  vi.spyOn(console, 'info').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  rmSync(folder, { recursive: true })
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

// The second start, /a/b, lies on the way up from the first and so adds nothing: six levels with
// two folders each make twelve entries after the chosen one.
test('folders are searched from the chosen one up to the root, each once', () => {
  const [chosen, ...rest] = candidateNativeDirs('/a/b/c/d/e', '/a/b')
  expect(chosen).toBe(folder)
  const levels = ['/a/b/c/d/e', '/a/b/c/d', '/a/b/c', '/a/b', '/a', '/']
  const builds = `native/build/${process.platform}_${process.arch}`
  expect(rest).toEqual(levels.flatMap((level) => [join(level, builds), join(level, 'natives')]))
})

// Without `says` the original error text must appear in the answer. The last row has no `missing`,
// so there the result must leave it undefined.
test.each([
  { error: 'The specified module could not be found.', missing: 'windowsRuntime' },
  { error: 'libabsl_string_view.so: cannot open shared object file', missing: 'sharedLibrary' },
  { error: 'Module did not self-register', says: /ABI mismatch: runtime v\d+.* module ABI \d+/ },
])('a module that cannot be loaded says why: $error', ({ error, missing, says = error }) => {
  placeModule(CONNECTION_NODE, `throw new Error(${JSON.stringify(error)})`)
  const failed = loadNativeConnection()
  expect(failed).toMatchObject({ ok: false, path: join(folder, CONNECTION_NODE), missing })
  expect(!failed.ok && failed.error).toMatch(says)
})

test('the connection module, once it has loaded, stays and gets the chosen audio backends', () => {
  placeModule(CONNECTION_NODE, 'throw new Error("half copied")')
  expect(loadNativeConnection().ok).toBe(false)

  // Node.js remembers a module by its path, also one that failed to parse: the repaired copy comes first.
  placeModule(
    CONNECTION_NODE,
    `exports.chosen = []
     exports.audio = {
       initialized: () => exports.chosen.length > 2,
       set_capture_backend: (mode) => exports.chosen.push(mode),
       set_playback_backend: (mode) => exports.chosen.push(mode),
     }`,
  )
  setNativeAudioBackendPreferences('auto', 'pulse')
  const loaded = loadNativeConnection()
  if (!loaded.ok) throw new Error(loaded.error)
  expect(loaded.module).toMatchObject({ chosen: ['miniaudio', 'pulse'] })
  if (process.platform === 'linux') expect(process.env.LD_LIBRARY_PATH).toBe(`${folder}:/elsewhere`)

  // With two entries initialized() is still false, so this pair goes in and makes four. From then
  // on it is true, and the pair after it must leave the list as it is.
  setNativeAudioBackendPreferences('alsa', 'alsa')
  setNativeAudioBackendPreferences('pulse', 'pulse')
  expect(loaded.module).toMatchObject({ chosen: ['miniaudio', 'pulse', 'alsa', 'alsa'] })

  // With the file gone, only the kept result can answer, and it must be the very same object.
  rmSync(join(folder, CONNECTION_NODE), { recursive: true })
  expect(loadNativeConnection()).toBe(loaded)
  expect(() => applyNativeAudioBackendsToModule({ ...loaded.module, audio: undefined })).not.toThrow()
})

test('another module is loaded from its folder', () => {
  placeModule(DNS_NODE, 'exports.here = true')
  expect(tryLoadAddon('dns')).toMatchObject({ ok: true, exports: { here: true } })
})

/** A folder that bears the module's name loads like a binary. */
function placeModule(name: string, code: string) {
  mkdirSync(join(folder, name), { recursive: true })
  writeFileSync(join(folder, name, 'package.json'), '{"main":"index.js"}')
  writeFileSync(join(folder, name, 'index.js'), code)
}
