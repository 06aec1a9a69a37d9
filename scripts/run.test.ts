import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

test.skipIf(process.platform === 'win32')('a server ends with the npm that has started it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'run-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const run = join(import.meta.dirname, 'run.mjs')
  // As npm does: what comes after the command keeps the shell there.
  const command = [process.execPath, run, 'community-server', '--port', '0', '--folder', folder]
  const shell = spawn('sh', ['-c', '"$@"; exit', 'sh', ...command], {
    env: { ...process.env, npm_lifecycle_event: 'community-server' },
  })
  expect(String(await once(shell.stdout, 'data'))).toContain('Community server on')
  shell.kill()
  // The server has it, too.
  await once(shell.stdout, 'end')
})
