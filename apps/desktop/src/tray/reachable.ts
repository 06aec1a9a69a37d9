import { BrowserWindow } from '@brondal/shell/browser-window.ts'
import type { AppWindows } from '../windows/app-windows.ts'

/** At log-in, the panel often comes after the application. */
const PANEL_COMES_WITHIN_MS = 10_000

/** A hidden main window comes back when there is neither an icon nor another window to reach it by. */
export function keepMainWindowReachable(windows: Pick<AppWindows, 'followMain' | 'showMain'>) {
  let isIconSeen = false
  let waiting: NodeJS.Timeout | undefined

  function check() {
    clearTimeout(waiting)
    const isLost = () => !isIconSeen && BrowserWindow.getAllWindows().every((window) => !window.isVisible())
    if (isLost()) waiting = setTimeout(() => isLost() && windows.showMain(), PANEL_COMES_WITHIN_MS)
  }
  windows.followMain((window) => window.on('hide', check))
  check()

  return {
    setIconSeen(isSeen: boolean) {
      isIconSeen = isSeen
      check()
    },
  }
}
