import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { findChromium } from '@brondal/shell/chromium/find.ts'

/** Ends with one clear line where no Chromium can be had. */
export function ensureChromium(): string {
  const found = findChromium() ?? installOnDebian()
  if (found) return found
  console.error(
    'Brondal 2 draws its windows with Chromium, Chrome or Edge: install one, or name its program in BRONDAL_CHROMIUM.',
  )
  process.exit(1)
}

function installOnDebian(): string | undefined {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return undefined
  console.log('Installing Chromium …')
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const install = () => spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], { stdio: 'ignore', env })
  // A machine that has never asked for its package lists finds nothing at first.
  if (install().status !== 0) {
    spawnSync('apt-get', ['update', '-qq'], { stdio: 'ignore', env })
    install()
  }
  return findChromium()
}
