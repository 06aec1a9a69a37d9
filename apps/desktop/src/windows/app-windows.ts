import type { ConnectUrlInfo } from '@brondal/shared/connect/connect-url.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import type { AppServices } from '../services/app-services.ts'
import { createConnectUrls } from '../startup/connect-urls.ts'
import { prepareQuitting } from '../startup/shutdown.ts'
import { sendToWindow } from './broadcast.ts'
import { applyMainWindowLayoutMode, type MainWindowLayout, openMainWindow } from './main-window.ts'

/** What others can do with the application's main window, and with the application as a whole. */
export type AppWindows = {
  main(): BrowserWindow | null
  /** Opens the main window where there is none. */
  showMain(): void
  hideMain(): void
  setMainLayout(mode: MainWindowLayout): void
  /** Connects to the servers that the arguments of a start ask for. */
  deliverConnectUrls(args: string[]): void
  /** The connect URL that waits for the main page. Only that page gets it, and only once. */
  takePendingConnectUrl(asker: BrowserWindow): ConnectUrlInfo | null
  /** Whether the asker may connect the start-up bookmarks: the main window may, once. */
  claimStartupConnect(asker: BrowserWindow): boolean
  /** Asks first when servers are connected. */
  quit(): void
}

export function createAppWindows({ connection, viewPreferences, hotkeys, voice }: AppServices): AppWindows {
  let main: BrowserWindow | null = null
  const connectUrls = createConnectUrls((url) => sendToWindow(main, 'app.connectUrlReceived', url))
  voice.playInPage((frames) => sendToWindow(main, 'voice.framesReceived', frames))
  const quitting = prepareQuitting(connection, voice, () => main)

  function open(): BrowserWindow {
    const window = openMainWindow(viewPreferences.get())
    hotkeys.followMainWindow(window)
    window.webContents.on('did-start-loading', connectUrls.waitForPage)
    window.on('close', (event) => {
      if (quitting.isQuitting()) return
      event.preventDefault()
      quitting.quit()
    })
    window.once('closed', () => {
      main = null
    })
    return window
  }

  return {
    main: () => main,
    showMain() {
      if (main) main.show()
      else main = open()
    },
    hideMain: () => main?.hide(),
    setMainLayout: (mode) => main && applyMainWindowLayoutMode(main, mode),
    deliverConnectUrls: connectUrls.deliver,
    takePendingConnectUrl: (asker) => (asker === main ? connectUrls.take() : null),
    claimStartupConnect: (asker) => asker === main && connectUrls.claimStartupConnect(),
    quit: () => void quitting.quit(),
  }
}
