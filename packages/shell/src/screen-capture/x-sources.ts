import type { XWindow } from '../system/x-server.ts'
import { openScreens } from './screens.ts'
import type { XDesktop } from './x-desktop.ts'

type XProgramWindow = { id: string; name: string; window: XWindow }

const SHOWN = 1

/** All that Chromium can capture here, by the ids that it uses itself. */
export async function openSources(desktop: XDesktop, mark: string) {
  const screens = await openScreens(desktop, mark)

  return {
    listScreens: screens.list,

    async listWindows(): Promise<XProgramWindow[]> {
      const windows = await Promise.all(
        (await desktop.listWindows()).map(async (window) => {
          const [name, isThere] = await Promise.all([desktop.readTitle(window), isCapturable(window)])
          return { id: `window:${window}:0`, name, window, isThere }
        }),
      )
      return windows.filter(({ name, isThere }) => isThere && name !== '')
    },
  }

  /** Chromium leaves out what is minimised, on another desktop, or a panel. */
  async function isCapturable(window: XWindow): Promise<boolean> {
    const [[state], kinds, normal] = await Promise.all([
      desktop.readNumbers(window, 'WM_STATE'),
      desktop.readNumbers(window, '_NET_WM_WINDOW_TYPE'),
      desktop.atomOf('_NET_WM_WINDOW_TYPE_NORMAL'),
    ])
    return state === SHOWN && (kinds.length === 0 || kinds.includes(normal!))
  }
}
