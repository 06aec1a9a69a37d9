import type { Application } from '../application/application.ts'
import { t } from '../i18n/app-locale.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { broadcast, sendToWindow } from '../windows/broadcast.ts'
import type { Dialog } from '../windows/dialog.ts'
import { openDialog, openWindowOf } from '../windows/dialogs.ts'
import { viewPreferencesOf } from './view-preferences.ts'

const CHANNEL_TREE: Dialog<{ isAskedFor: boolean }> = {
  size: [340, 620],
  minimum: [260, 360],
  background: '#23272e',
  title: () => t('channelTree.title'),
  view: 'channel-tree',
  leavesKeyboard: ({ isAskedFor }) => !isAskedFor,
}

export const isChannelTreePopoutOpen = () => openWindowOf(CHANNEL_TREE) !== undefined

export const closeChannelTreeWindow = () => openWindowOf(CHANNEL_TREE)?.close()

/** The channel tree in a window of its own. While it is open, the main window shows none. */
export async function openChannelTreeWindow(
  application: Application,
  windows: AppWindows,
  isAskedFor = true,
): Promise<void> {
  const before = openWindowOf(CHANNEL_TREE)
  const window = await openDialog(CHANNEL_TREE, { isAskedFor }, windows)
  if (window === before) return
  notePopout(true, application, windows)
  window.once('closed', () => {
    // The tree that closes with the application opens with it again.
    if (application.ending.aborted) return
    notePopout(false, application, windows)
    // Else nothing of the application would be left to see.
    if (windows.main()?.isVisible() === false) windows.showMain()
  })
}

function notePopout(open: boolean, application: Application, windows: AppWindows) {
  const preferences = viewPreferencesOf(application)
  if (preferences.get().channelTreePoppedOut !== open) {
    broadcast('app.viewPreferencesChanged', preferences.patch({ channelTreePoppedOut: open }))
  }
  sendToWindow(windows.main(), 'app.channelTreePopoutChanged', { open })
}
