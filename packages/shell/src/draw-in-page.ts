import { readFile } from 'node:fs/promises'
import { DOCUMENT_IS_GONE } from './chromium/page.ts'
import type { WebContents } from './web-contents.ts'

/** Each with its styles. */
const DRAWINGS = {
  menu: ['controls', 'menu', 'overlay'],
  question: ['controls', 'dialog', 'overlay'],
  'file-chooser': ['controls', 'dialog', 'overlay', 'file-chooser'],
}
export type Drawing = keyof typeof DRAWINGS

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
  return contents.evaluate<T>(`(${source})(${JSON.stringify(given)})`).catch((error: Error) => {
    if (DOCUMENT_IS_GONE.test(error.message)) return null
    throw error
  })
}

const sources: { [drawing in Drawing]?: Promise<string> } = {}

/** One function that opens an overlay in the page where it runs, and draws in it what it is given. */
async function readSource(drawing: Drawing): Promise<string> {
  const css = await Promise.all(
    DRAWINGS[drawing].map((styles) => readFile(pageFile(`${styles}.css`), 'utf8')),
  )
  // Imported by address: these files know the page's world, which the main process must not take for its own.
  const { openOverlay } = await import(pageFile('overlay.ts').href)
  const { draw } = await import(pageFile(`${drawing}.ts`).href)
  return `(given) => (${draw})((${openOverlay})(${JSON.stringify(css.join('\n'))}), given)`
}

const pageFile = (name: string) => new URL(`page/${name}`, import.meta.url)
