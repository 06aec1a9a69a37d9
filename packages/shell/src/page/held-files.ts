/**
 * A page may ask for the path of a file as soon as it hears of it, but Chromium tells paths only on request. So
 * drops and picks wait here until the paths are known, and then happen once more.
 */
export function holdFiles(askForPaths: () => void) {
  type Held = { files: File[]; release(): void }
  const held: Held[] = []
  const paths = new Map<string, string>()

  addEventListener(
    'drop',
    (event) => {
      if (event.dataTransfer?.files.length) hold(event, filesOfDrop(event.dataTransfer), copyOfDrop)
    },
    true,
  )
  addEventListener(
    'change',
    (event) => {
      const { files } = event.target as HTMLInputElement
      if (files?.length) hold(event, [...files], () => new Event('change', { bubbles: true }))
    },
    true,
  )

  return {
    getPathForFile: (file: File) => paths.get(marksOf(file)) ?? '',
    /** The files whose paths are wanted next. */
    next: () => held[0]?.files ?? [],
    release(found: string[]) {
      const first = held.shift()
      first?.files.forEach((file, at) => {
        paths.set(marksOf(file), found[at] ?? '')
      })
      first?.release()
    },
  }

  function hold<E extends Event>(event: E, files: File[], again: (event: E, files: File[]) => Event) {
    if (!event.isTrusted) return
    event.stopImmediatePropagation()
    event.preventDefault()
    const target = event.composedPath()[0]
    // What was dropped can be read only now.
    const copy = again(event, files)
    held.push({ files, release: () => target?.dispatchEvent(copy) })
    askForPaths()
  }

  /** Without folders: nothing but this drop tells them from small files. */
  function filesOfDrop({ items }: DataTransfer): File[] {
    const files = [...items].filter((item) => item.kind === 'file' && !item.webkitGetAsEntry()?.isDirectory)
    return files.map((item) => item.getAsFile()).filter((file) => file !== null)
  }

  function copyOfDrop(event: DragEvent, files: File[]): DragEvent {
    const dataTransfer = new DataTransfer()
    for (const file of files) dataTransfer.items.add(file)
    const { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event
    const place = { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey }
    return new DragEvent('drop', { ...place, dataTransfer, bubbles: true, cancelable: true, composed: true })
  }

  /** Files come from the page's own world as copies, so they are known by what copies share. */
  function marksOf({ name, size, lastModified, webkitRelativePath }: File): string {
    return JSON.stringify([name, size, lastModified, webkitRelativePath])
  }
}
