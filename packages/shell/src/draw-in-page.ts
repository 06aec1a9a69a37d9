import { readFile } from 'node:fs/promises'
import { runInPage, type WebContents } from './page-overlay.ts'

export type Drawing = 'menu' | 'question' | 'file-chooser'

/**
 * Draws one of the shell's own overlays in a page, and answers what the person did there: null when the page has
 * gone away below it.
 */
export async function drawInPage<T>(
  contents: WebContents,
  drawing: Drawing,
  given: unknown,
): Promise<T | null> {
  sources[drawing] ??= readSource(drawing)
  const source = await sources[drawing]
  return runInPage<T>(contents, source, given).catch((error: Error) => {
    if (PAGE_GONE.test(error.message)) return null
    throw error
  })
}

/** How Chromium and the shell say it. */
const PAGE_GONE = /context was destroyed|navigated or closed|is gone/

const sources: { [drawing in Drawing]?: Promise<string> } = {}

/** One function that opens an overlay in the page where it runs, and draws in it what it is given. */
async function readSource(drawing: Drawing): Promise<string> {
  const css = await Promise.all(
    ['overlay.css', `${drawing}.css`].map((name) => readFile(pageFile(name), 'utf8')),
  )
  // Imported by address: these files know the page's world, which the main process must not take for its own.
  const { openOverlay } = await import(pageFile('overlay.ts').href)
  const { draw } = await import(pageFile(`${drawing}.ts`).href)
  return `(given) => (${draw})((${openOverlay})(${JSON.stringify(css.join('\n'))}), given)`
}

const pageFile = (name: string) => new URL(`page/${name}`, import.meta.url)
