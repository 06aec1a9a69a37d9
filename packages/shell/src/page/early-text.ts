import type { createEarlyLetters } from './early-letters.ts'

/**
 * People type as soon as they see a window. What comes before the page has a field for it goes into the first one
 * that gets the focus. The storage of the window carries it from the start page to the first real one.
 */
export function holdEarlyText(createLetters: typeof createEarlyLetters) {
  const stored = 'shell: typed early'
  const patienceAfterLoadMs = 1000

  const { addLetters, holdLetters, takeLetters } = createLetters()
  const release = holdLetters()
  addLetters(sessionStorage.getItem(stored) ?? '')
  sessionStorage.removeItem(stored)
  addEventListener('pagehide', () => sessionStorage.setItem(stored, takeLetters()))

  new Promise<void>((resolve) => {
    addEventListener('focusin', (event) => isField(event.composedPath()[0]) && resolve(), true)
    addEventListener('load', () => setTimeout(resolve, patienceAfterLoadMs))
  }).then(release)

  const isField = (target?: EventTarget) => target instanceof HTMLElement && target.matches(':read-write')
}
