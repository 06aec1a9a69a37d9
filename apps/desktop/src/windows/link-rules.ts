import type { BrowserWindowOptions, WebContents } from '@brondal/shell/index.ts'
import { PAGES_ORIGIN } from './page-files.ts'
import { isSafeExternalUrl, isWebAddress, openExternalLink } from './safe-links.ts'
import { openUrlPreview } from './web-pages.ts'

/** How a window opens that a page asks for. Undefined: it does not open. */
export type ChildWindowOptions = (url: string, frameName: string) => BrowserWindowOptions | undefined

/** Pages stay among themselves: where a link leads out of them, another program opens it. */
export function attachLinkRules(page: WebContents, childOptions: ChildWindowOptions = () => undefined): void {
  page.setWindowOpenHandler(({ url, frameName }) => {
    const options = childOptions(url, frameName)
    if (options) return { action: 'allow', overrideBrowserWindowOptions: options }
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
  if (isWebAddress(url)) openUrlPreview(url)
  // What nobody may open is often no fault: a page asks for blank windows, too.
  else if (isSafeExternalUrl(url)) openExternalLink(url)
}
