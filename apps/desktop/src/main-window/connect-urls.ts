import {
  CONNECT_PROTOCOL_SCHEMES,
  type ConnectUrlInfo,
  findConnectUrls,
  parseConnectUrl,
} from '@brondal/shared/connect/connect-url.ts'
import { app } from '@brondal/shell/app.ts'

type ConnectUrls = {
  /** Takes the connect URLs among the arguments of a start of the program. */
  deliver(args: string[]): void
  /** Hands over what waits for the main page, which from then on hears of each URL at once. */
  take(): ConnectUrlInfo | null
  /** Whether the start-up bookmarks may be connected: once, and not when a URL has asked for a server. */
  claimStartupConnect(): boolean
  /** The main page begins anew, and listens only when it asks again. */
  waitForPage(): void
}

/** Brings connect URLs to the main page. One that comes before the page listens waits, and the last one wins. */
export function createConnectUrls(send: (url: ConnectUrlInfo) => void): ConnectUrls {
  let waiting: ConnectUrlInfo | null = null
  let pageListens = false
  let startupConnectClaimed = false

  function deliver(url: ConnectUrlInfo) {
    if (pageListens) return send(url)
    waiting = url
    startupConnectClaimed = true
  }

  return {
    deliver(args) {
      for (const url of findConnectUrls(args).map(parseConnectUrl)) if (url) deliver(url)
    },
    take() {
      const url = waiting
      waiting = null
      pageListens = true
      return url
    },
    claimStartupConnect() {
      const isFree = !startupConnectClaimed
      startupConnectClaimed = true
      return isFree
    },
    waitForPage() {
      pageListens = false
    },
  }
}

/** The system opens connect URLs with an installed program. A checkout leaves that as it is. */
export async function registerConnectUrls(): Promise<void> {
  if (!app.isPackaged) return
  // One after the other: they all change the same list.
  for (const scheme of CONNECT_PROTOCOL_SCHEMES) await app.setAsDefaultProtocolClient(scheme)
}
