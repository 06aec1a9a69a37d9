import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** For all packages together: somebody may have a package manager open. */
let secondsToWait = 300

/** Does nothing on other systems, or for people who may not install anything. */
export function installOnDebian(name: string): void {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return
  console.log(`Installing ${name} …`)
  // PulseAudio would take the place of a desktop's PipeWire.
  const install = () => apt('install', '-y', '--no-remove', name)
  if (install()) return
  // A machine that has never asked for its package lists finds nothing at first.
  apt('update')
  install()
}

/**
 * Answers whether there is nothing more to try. A machine that has just started looks for its own updates, and apt lets in
 * one at a time.
 */
function apt(...words: string[]): boolean {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' }
  for (let isFirst = true; ; isFirst = false) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', ...words], {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      env,
    })
    if (status === 0 || stderr?.includes('remove is disabled')) return true
    if (!stderr?.includes('Could not get lock') || secondsToWait-- <= 0) return false
    if (isFirst) console.log('Waiting until the system has installed something else …')
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1000)
  }
}
