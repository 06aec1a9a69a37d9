import type { ConnectUrlInfo } from '@brondal/shared/connect/connect-url.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { Application } from '../application/application.ts'
import { listeners } from '../application/listeners.ts'
import { autostartOf } from '../preferences/autostart.ts'
import { sendToWindow } from '../windows/broadcast.ts'
import { openChannelTreeWindow } from './channel-tree-window.ts'
import { createConnectUrls } from './connect-urls.ts'
import { applyMainWindowLayoutMode, type MainWindowLayout, openMainWindow } from './main-window.ts'
import { followPopouts } from './popouts.ts'
import { viewPreferencesOf } from './view-preferences.ts'

/** What others can do with the application's main window. */
export type AppWindows = {
  main(): BrowserWindow | null
  /** Hears of the main window, and later of any other one in its place. */
  followMain(follow: (window: BrowserWindow) => void): void
  /** Opens the main window where there is none. */
  showMain(): void
  hideMain(): void
  setMainLayout(mode: MainWindowLayout): void
  /** What people see first. The arguments of the start may ask for servers. */
  openFirst(args: string[]): Promise<void>
  /** Connects to the servers that the arguments of a start ask for. */
  deliverConnectUrls(args: string[]): void
  /** The connect URL that waits for the main page. Only that page gets it, and only once. */
  takePendingConnectUrl(asker: BrowserWindow | null): ConnectUrlInfo | null
  /** Whether the asker may connect the start-up bookmarks: the main window may, once. */
  claimStartupConnect(asker: BrowserWindow | null): boolean
}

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
      if (autostartOf(application).shouldStartHidden(args)) windows.hideMain()
      const { channelTreePoppedOut } = viewPreferencesOf(application).get()
      if (channelTreePoppedOut) await openChannelTreeWindow(application, windows)
    },
    deliverConnectUrls: connectUrls.deliver,
    takePendingConnectUrl: (asker) => (isMain(asker) ? connectUrls.take() : null),
    claimStartupConnect: (asker) => isMain(asker) && connectUrls.claimStartupConnect(),
  }
  return windows
}
