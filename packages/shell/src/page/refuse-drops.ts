/** For a drop that nobody takes, Chromium would open a browser with tabs. Text still drops into fields. */
export function refuseDrops() {
  for (const type of ['dragenter', 'dragover', 'drop'] as const) {
    const judge = (event: DragEvent) => {
      if (event.defaultPrevented || isForField(event)) return
      event.preventDefault()
      event.dataTransfer!.dropEffect = 'none'
    }
    const judgeLast = () => {
      removeEventListener(type, judge)
      addEventListener(type, judge)
    }
    // Whatever listens in the page is asked first.
    addEventListener(type, judgeLast, true)
  }

  function isForField(event: DragEvent): boolean {
    const [target] = event.composedPath()
    const field = event.dataTransfer!.types.includes('Files') ? 'input[type=file]' : ':read-write'
    return target instanceof Element && target.matches(field)
  }
}
