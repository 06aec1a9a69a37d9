import { type ChildProcess, spawn } from 'node:child_process'

/**
 * Ends another process together with this one, however this one ends. Whoever is busy for ever notices no closed pipe.
 * On Windows, the system sees to it.
 */
export function endWithProgram(child: ChildProcess): void {
  if (process.platform === 'win32' || !child.pid) return
  const guard = spawn('/bin/sh', ['-c', 'read -r _; kill -9 "$0"', String(child.pid)], {
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  guard.on('error', (error) => console.warn(`Nothing ends process ${child.pid} with this one:`, error))
  child.once('exit', () => guard.kill('SIGKILL'))
}
