import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** Does nothing on other systems, or for people who may not install anything. */
export function installOnDebian(name: string): void {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return
  console.log(`Installing ${name} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const install = () => spawnSync('apt-get', ['install', '-y', '-qq', name], { stdio: 'ignore', env })
  if (install().status === 0) return
  // A machine that has never asked for its package lists finds nothing at first.
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'ignore', env })
  install()
}
