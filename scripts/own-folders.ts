import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Gives a run of the tests a home and a temporary folder of its own. Whatever is left there goes with the run, also what
 * comes from programs that tests have started or killed.
 */
export function moveIntoOwnFolders(): void {
  // The path of a socket may have about a hundred characters only, and Chromium's lies deep below.
  const folder = mkdtempSync(join(tmpdir(), 'tests-'))
  process.once('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }))
  const home = join(folder, 'home')
  mkdirSync(home)
  // These would lead back to the home of whoever runs the tests.
  for (const name of ['CACHE', 'CONFIG', 'DATA', 'STATE']) delete process.env[`XDG_${name}_HOME`]
  Object.assign(process.env, { HOME: home, TMPDIR: folder })
  // Else every run would compile the application anew.
  process.env.NODE_COMPILE_CACHE ??= join(import.meta.dirname, '../node_modules/.cache/compiled')
}
