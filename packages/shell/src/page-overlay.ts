import type { WebContents } from './web-contents.ts'

export type { BrowserWindow } from './browser-window.ts'
export type { WebContents } from './web-contents.ts'

/**
 * Runs a function in the top frame of a page, in a world apart from the page's own scripts, and answers what it
 * returns or promises. `source` is the text of the function, which gets `argument`. Rejects when the page goes
 * away before that.
 */
export async function runInPage<T>(contents: WebContents, source: string, argument?: unknown): Promise<T> {
  return contents.evaluate<T>(`(${source})(${JSON.stringify(argument) ?? ''})`)
}
