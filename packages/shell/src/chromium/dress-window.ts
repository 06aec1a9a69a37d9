import type { Page } from './page.ts'

type Dress = {
  /** Chromium takes title and icon of a window from its page. An empty text leaves the page its own. */
  title: string
  icon: string
  /** The page takes no input, because a modal window stands before it. */
  isBlocked: boolean
}

export function dressWindow(page: Page, dress: Dress): void {
  // Without a document, it is dressed once that is there.
  if (!page.address || page.isGone) return
  page.evaluate(`(${PUT_ON})(${JSON.stringify(dress)})`).catch((error) => page.report(error))
}

/** Runs in the page. */
const PUT_ON = `({ title, icon, isBlocked }) => {
  const root = document.documentElement
  if (!root) return
  root.inert = isBlocked
  if (title) document.title = title
  if (!icon) return
  for (const link of document.querySelectorAll('link[rel~=icon]')) link.remove()
  document.head.append(Object.assign(document.createElement('link'), { rel: 'icon', href: icon }))
}`
