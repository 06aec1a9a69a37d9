import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { homedir, userInfo } from 'node:os'
import path from 'node:path'
import { findChromium, isSnap } from './find.ts'

/**
 * Where Chromium can keep what belongs into this folder. As a snap, it reaches no hidden folder of somebody's home, and has
 * a temporary folder of its own: there, it lies among what else it keeps.
 */
export function profilePlace(folder: string): string {
  if (process.platform !== 'linux') return folder
  const program = findChromium()
  const ofSnap = path.join(listedHome(), 'snap/chromium/common', folder)
  const [place, other] = program && isSnap(program) ? [ofSnap, folder] : [folder, ofSnap]
  // People may have installed another one since, and keep what the pages know.
  if (!existsSync(place) && existsSync(other)) {
    try {
      mkdirSync(path.dirname(place), { recursive: true, mode: 0o700 })
      renameSync(other, place)
    } catch (error) {
      console.warn('[shell] Chromium begins anew:', error)
    }
  }
  return place
}

/** The system shuts programs in by what its list of users says. Not everybody stands there. */
export function listedHome(): string {
  try {
    return userInfo().homedir
  } catch {
    return homedir()
  }
}
