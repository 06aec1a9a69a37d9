import { app } from '@brondal/shell/index.ts'
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from './app-windows.ts'
import { broadcast, sendToWindow } from './broadcast.ts'
import { DIALOGS } from './dialog-table.ts'
import { openDialog, openWindowOf } from './dialogs.ts'

const CHANNEL_TREE = DIALOGS['app.openChannelTreeWindow']

export const isChannelTreePopoutOpen = () => openWindowOf(CHANNEL_TREE) !== undefined

export const closeChannelTreeWindow = () => openWindowOf(CHANNEL_TREE)?.close()

/** The channel tree in a window of its own. While it is open, the main window shows none. */
export async function openChannelTreeWindow(services: AppServices, windows: AppWindows): Promise<void> {
  const wasOpen = isChannelTreePopoutOpen()
  const window = await openDialog(CHANNEL_TREE, undefined, windows)
  if (wasOpen) return
  notePopout(true, services, windows)

  const putBack = () => {
    app.off('before-quit', keepForNextStart)
    notePopout(false, services, windows)
    // Else nothing of the application would be left to see.
    if (windows.main()?.isVisible() === false) windows.showMain()
  }
  // The tree that closes with the application opens with it again.
  const keepForNextStart = () => window.off('closed', putBack)
  window.once('closed', putBack)
  app.once('before-quit', keepForNextStart)
}

function notePopout(open: boolean, { viewPreferences }: AppServices, windows: AppWindows) {
  if (viewPreferences.get().channelTreePoppedOut !== open) {
    broadcast('app.viewPreferencesChanged', viewPreferences.patch({ channelTreePoppedOut: open }))
  }
  sendToWindow(windows.main(), 'app.channelTreePopoutChanged', { open })
}
