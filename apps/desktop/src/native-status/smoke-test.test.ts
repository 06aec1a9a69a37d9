/*
 * Runs the smoke test against small connection modules written to a temporary folder: one that
 * fails to load, one that fails to connect and one that works.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

// A module that has loaded stays, so each case begins anew.
beforeEach(() => {
  vi.resetModules()
  vi.spyOn(console, 'info').mockReturnValue()
})

test.each([
  {
    module: 'throw new Error("half copied")',
    ok: false,
    lines: [
      'connection: FAIL (half copied)',
      'transport: unavailable (native missing)',
      'voice: unavailable',
    ],
  },
  {
    module: 'exports.spawn_server_connection = () => { throw new Error("no memory") }',
    ok: false,
    lines: ['transport: native', 'voice: WebAudio', 'spawn_server_connection: FAIL (no memory)'],
  },
  {
    module: 'exports.spawn_server_connection = () => ({})',
    ok: true,
    lines: ['spawn_server_connection: OK (object)'],
  },
])('of a connection module with "$module", the log tells $lines', async ({ module, ok, lines }) => {
  const folder = mkdtempSync(join(tmpdir(), 'brondal-natives-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // A folder with the module's name. Its package.json names a script, so plain JavaScript loads
  // where a binary would.
  const place = join(folder, 'vavevoved_connection.node')
  mkdirSync(place)
  writeFileSync(join(place, 'package.json'), '{"main":"index.js"}')
  writeFileSync(join(place, 'index.js'), module)
  vi.stubEnv('BRD_NATIVE_DIR', folder)
  vi.stubEnv('BRD_VOICE', 'web')
  onTestFinished(() => void vi.unstubAllEnvs())

  // Imported only now, when the folder and the environment are in place.
  const { smokeTest } = await import('./smoke-test.ts')
  // Lines about the other modules depend on the machine, so only the listed ones must appear. The
  // third module has no destroy function, and the result is still ok.
  expect(smokeTest()).toEqual({ ok, details: expect.arrayContaining(lines) })
})
