/*
 * Puts a shell script in the place of `systemd-inhibit` and reads from its notes when the blocker
 * begins and ends.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { powerSaveBlocker } from './power-save-blocker.ts'

/** Notes from when to when it keeps the computer awake. */
const INHIBIT = `#!/bin/sh
cd "$(dirname "$0")"
[ -e refusing ] && echo "no bus" >&2 && exit 1
shift 2
echo awake >> notes
"$@"
echo asleep >> notes
`

test.runIf(process.platform === 'linux')('the computer stays awake until the blocker ends', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'awake-'))
  writeFileSync(path.join(folder, 'systemd-inhibit'), INHIBIT, { mode: 0o755 })
  // The folder comes first, so that the script is found before an installed tool. The rest stays,
  // because the script needs `cat` and `dirname`.
  vi.stubEnv('PATH', `${folder}${path.delimiter}${process.env.PATH}`)
  onTestFinished(() => {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  })
  const notes = () => readFileSync(path.join(folder, 'notes'), 'utf8')
  const id = powerSaveBlocker.start('prevent-app-suspension')
  await soon(() => expect(notes()).toBe('awake\n'))
  expect(powerSaveBlocker.isStarted(id)).toBe(true)
  // This closes the input of `cat`, which ends, and the script goes on to its last note.
  powerSaveBlocker.stop(id)
  await soon(() => expect(notes()).toBe('awake\nasleep\n'))

  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  writeFileSync(path.join(folder, 'refusing'), '')
  const refused = powerSaveBlocker.start('prevent-app-suspension')
  // It counts as started until the tool has closed. The warning follows in the same step, so it
  // can be checked right after.
  await soon(() => expect(powerSaveBlocker.isStarted(refused)).toBe(false))
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('awake'), 'no bus')
})
