import { join } from 'node:path'
import { app } from '@brondal/shell/app.ts'
import type { WebBrowser } from '@brondal/shell/web-browser.ts'
import { t } from '../i18n/app-locale.ts'
import { isWebAddress, openExternalLink, urlSchemeForLog } from './safe-links.ts'

const DOUBLE_CLICK_MS = 500

let browser: Promise<WebBrowser> | undefined
let latest = { address: '', at: Number.NEGATIVE_INFINITY }

/** Shows a web page in the application's own browser, so that people stay where they are. */
export async function openUrlPreview(text: string): Promise<void> {
  const address = text.trim()
  if (!address) return
  if (!isWebAddress(address)) {
    return console.warn(`[url-preview] blocked ${urlSchemeForLog(address)} link`)
  }
  const now = performance.now()
  const isDoubleClick = address === latest.address && now - latest.at < DOUBLE_CLICK_MS
  latest = { address, at: now }
  if (isDoubleClick) return
  try {
    browser ??= prepareBrowser()
    await (await browser).open(address)
  } catch (error) {
    console.warn('[url-preview] the system opens the link instead:', error)
    await openExternalLink(address)
  }
}

export const closeUrlPreviews = async () => (await browser)?.close()

async function prepareBrowser(): Promise<WebBrowser> {
  // Loaded with the first link: a start has no time for it.
  const { WebBrowser } = await import('@brondal/shell/web-browser.ts')
  return new WebBrowser({
    profile: join(app.getPath('userData'), 'Browser'),
    handOver: { label: () => t('links.openInSystemBrowser'), open: openExternalLink },
  })
}
