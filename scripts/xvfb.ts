import { findProgram } from '@brondal/shell/system/run-program.ts'
import { installOnDebian } from './debian.ts'

/** Tests that need a display with other people's windows are left out without it. */
export function ensureXvfb(): void {
  if (process.platform !== 'linux') return
  const hasXvfb = () => findProgram('Xvfb') !== undefined
  if (!hasXvfb()) installOnDebian('xvfb')
  if (!hasXvfb()) console.warn('Xvfb is not installed: nothing is tried out on a real display.')
}
