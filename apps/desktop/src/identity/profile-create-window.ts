import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { DIALOGS } from '../windows/dialog-table.ts'
import { openDialog, openWindowOf } from '../windows/dialogs.ts'

const PROFILES = DIALOGS['app.openProfilesWindow']
const PROFILE_CREATE = DIALOGS['app.openProfileCreateWindow']

/** When it closes, people are back among their identities. Those are read anew, because their window gets the focus. */
export async function openProfileCreateWindow(windows: AppWindows, asker: BrowserWindow): Promise<void> {
  const isOpen = openWindowOf(PROFILE_CREATE) !== undefined
  const window = await openDialog(PROFILE_CREATE, undefined, windows, undefined, asker)
  if (!isOpen) window.once('closed', () => openWindowOf(PROFILES)?.show())
}
