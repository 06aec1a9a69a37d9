import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { preferencesFile } from './preferences.ts'
import type { Bounds } from './window-frame.ts'

/** Of the first window, and the part of the screen that was free for it. */
let known: { place: Bounds; area: Bounds } | undefined

/**
 * The first window opens with Chromium, before the application can say where. At the next start it opens where the
 * application has put it this time, and need not jump there.
 */
export function noteFirstPlace(place: Bounds, area: Bounds): void {
  known ??= { place, area }
}

/** When Chromium has ended: it reads such places by the address of the window, but writes them elsewhere. */
export function keepFirstPlace(profile: string, address: string): void {
  if (!known) return
  const file = preferencesFile(profile)
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8'))
    const { host, pathname } = new URL(address)
    const kept = { ...edges(known.place, ''), ...edges(known.area, 'work_area_'), maximized: false }
    preferences.browser.app_window_placement[`${host}_${pathname}`] = kept
    writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  } catch {
    // Then it jumps.
  }
}

function edges({ x, y, width, height }: Bounds, prefix: string): Record<string, number> {
  return {
    [`${prefix}left`]: x,
    [`${prefix}top`]: y,
    [`${prefix}right`]: x + width,
    [`${prefix}bottom`]: y + height,
  }
}
