import type { WebContents } from '@brondal/shell/index.ts'
import { PAGES_ORIGIN } from '../windows/page-files.ts'
import { isSafeExternalUrl, openExternalLink } from './safe-links.ts'

/** Pages stay among themselves: where a link leads out of the application, the system opens it. */
export function attachLinkRules(page: WebContents): void {
  page.setWindowOpenHandler(({ url }) => {
    leaveFor(url)
    return { action: 'deny' }
  })
  page.on('will-navigate', (event, url) => {
    if (isOwnPage(url)) return
    event.preventDefault()
    leaveFor(url)
  })
}

/** Only these get the bridge to the main process. */
export const isOwnPage = (url: string) => url.startsWith(`${PAGES_ORIGIN}/`)

function leaveFor(url: string): void {
  // What nobody may open is often no fault: a page asks for blank windows, too.
  if (isSafeExternalUrl(url)) openExternalLink(url)
}
