import { findChromium } from '@brondal/shell/chromium/find.ts'
import { installOnDebian } from './debian.ts'

/** Ends with one clear line where no Chromium can be had. */
export function ensureChromium(): string {
  const found = findChromium()
  if (found) return found
  installOnDebian('chromium')
  const installed = findChromium()
  if (installed) return installed
  console.error(
    'Brondal 2 draws its windows with Chromium, Chrome or Edge: install one, or name its program in BRONDAL_CHROMIUM.',
  )
  process.exit(1)
}
