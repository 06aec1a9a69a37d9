import { existsSync } from 'node:fs'
import type { Size } from '../page-messages.ts'
import { type Bounds, placeOn } from '../window-place.ts'
import { changePreferences, chosenColors, preferencesFile, prepareProfile } from './preferences.ts'

/** Of the first window, and the part of the screen that was free for it. */
let known: { place: Bounds; area: Bounds } | undefined

/**
 * The first window opens with Chromium, before the application can say where. At the next start it opens where the
 * application has put it this time, and need not jump there.
 */
export function noteFirstPlace(place: Bounds, area: Bounds): void {
  known ??= { place, area }
}

/** At the very first start, nobody knows it from an earlier one. */
export async function chooseFirstPlace(
  profile: string,
  address: string,
  size: Size,
  findScreen: () => Promise<Bounds | undefined>,
): Promise<void> {
  if (existsSync(preferencesFile(profile))) return
  const screen = await findScreen()
  if (!screen) return
  prepareProfile(profile, { app_window_placement: placement(address, placeOn(screen, size), screen) })
}

/** When Chromium has ended: it reads such places by the address of the window, but writes them elsewhere. */
export function prepareNextStart(profile: string, address: string): void {
  if (!known) return
  const { place, area } = known
  changePreferences(profile, ({ browser }) => {
    Object.assign(browser.app_window_placement, placement(address, place, area))
    browser.theme = { ...browser.theme, ...chosenColors() }
  })
}

/** As Chromium keeps it in its preferences. */
function placement(address: string, place: Bounds, area: Bounds): object {
  const { host, pathname } = new URL(address)
  const kept = { ...edges(place, ''), ...edges(area, 'work_area_'), maximized: false }
  return { [`${host}_${pathname}`]: kept }
}

function edges({ x, y, width, height }: Bounds, prefix: string): Record<string, number> {
  return {
    [`${prefix}left`]: x,
    [`${prefix}top`]: y,
    [`${prefix}right`]: x + width,
    [`${prefix}bottom`]: y + height,
  }
}
