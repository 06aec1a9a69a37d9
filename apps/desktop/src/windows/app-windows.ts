import type { ConnectUrlInfo } from '@brondal/shared/connect/connect-url.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'

export type MainWindowLayout = 'tree-only' | 'normal'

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
