import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { Application } from '../application/application.ts'
import { listeners } from '../application/listeners.ts'
import { autostartOf } from '../preferences/autostart.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { sendToWindow } from '../windows/broadcast.ts'
import { openChannelTreeWindow } from './channel-tree-window.ts'
import { createConnectUrls } from './connect-urls.ts'
import { applyMainWindowLayoutMode, openMainWindow } from './main-window.ts'
import { followPopouts } from './popouts.ts'
import { viewPreferencesOf } from './view-preferences.ts'

export function createAppWindows(application: Application): AppWindows {
  let main: BrowserWindow | null = null
  const opened = listeners<[window: BrowserWindow]>()
  const connectUrls = createConnectUrls((url) => sendToWindow(main, 'app.connectUrlReceived', url))
  const isMain = (asker: BrowserWindow | null) => asker !== null && asker === main

  function open(): BrowserWindow {
    const window = openMainWindow(viewPreferencesOf(application).get())
    window.webContents.on('did-start-loading', connectUrls.waitForPage)
    followPopouts(window, windows, application.ending)
    window.on('close', (event) => {
      if (application.ending.aborted) return
      event.preventDefault()
      application.quit()
    })
    window.once('closed', () => {
      main = null
    })
    return window
  }

  const windows: AppWindows = {
    main: () => main,
    followMain(follow) {
      opened(follow)
      if (main) follow(main)
    },
    showMain() {
      if (main) return main.show()
      main = open()
      opened.tell(main)
    },
    hideMain: () => main?.hide(),
    setMainLayout: (mode) => main && applyMainWindowLayoutMode(main, mode),
    async openFirst(args) {
      connectUrls.deliver(args)
      windows.showMain()
      // The window has to be there all the same: its page connects and speaks.
      const startsHidden = autostartOf(application).shouldStartHidden(args)
      if (startsHidden) windows.hideMain()
      const { channelTreePoppedOut } = viewPreferencesOf(application).get()
      if (channelTreePoppedOut) await openChannelTreeWindow(application, windows, !startsHidden)
    },
    deliverConnectUrls: connectUrls.deliver,
    takePendingConnectUrl: (asker) => (isMain(asker) ? connectUrls.take() : null),
    claimStartupConnect: (asker) => isMain(asker) && connectUrls.claimStartupConnect(),
  }
  return windows
}
