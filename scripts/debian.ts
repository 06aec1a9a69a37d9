import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const OTHERS_TAKE_AT_MOST_S = 300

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

/** Answers whether it went well. A machine that has just started looks for its own updates, and apt lets in one at a time. */
function apt(...words: string[]): boolean {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' }
  for (let seconds = 0; ; seconds++) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', ...words], {
      stdio: ['ignore', 'ignore', 'pipe'],
      encoding: 'utf8',
      env,
    })
    const isBusy = stderr?.includes('Could not get lock')
    if (status === 0 || !isBusy || seconds === OTHERS_TAKE_AT_MOST_S) return status === 0
    if (seconds === 0) console.log('Waiting until the system has installed its updates …')
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 1000)
  }
}
