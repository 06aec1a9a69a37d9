import { StoreDialogs } from '../dialogs/StoreDialogs.tsx'
import { DIALOGS } from '../store/client-store.ts'
import { draw } from './draw.tsx'

/** Draws the dialogs that the store opens. All are loaded before, so that each is there at once. */
export async function drawDialogs(): Promise<HTMLElement> {
  await Promise.all(Object.values(DIALOGS).map(({ load }) => load()))
  return draw(<StoreDialogs />)
}
