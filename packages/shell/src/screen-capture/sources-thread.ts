/*
 * Answers each message to this worker with a list of screens and windows, as PNG data addresses
 * where pictures are wanted. The X connection is opened once, when the thread starts, and each
 * request waits for it.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { rgbaToPng } from '../tray/png.ts'
import type { DesktopCapturerSource, SourcesOptions } from './list-sources.ts'
import { openPhotographer } from './photographer.ts'
import { readIcon } from './window-icon.ts'
import { openDesktop } from './x-desktop.ts'
import { openSources } from './x-sources.ts'

// Lists what can be captured, with its pictures. They would hold up everything else in the main thread.

const opening = open()

parentPort!.on('message', async (options: SourcesOptions) => {
  parentPort!.postMessage(await list(options))
})

async function open() {
  const desktop = await openDesktop({ sharesMemory: true })
  // An X server on another computer shares no memory. Then there are names and icons.
  const photographer = await openPhotographer(desktop)
  // The id of a screen can contain the number of its marked name, so this has to be the mark by
  // which the capture looks for it later.
  return { desktop, photographer, ...(await openSources(desktop, workerData.mark)) }
}

async function list({ thumbnailSize, fetchWindowIcons }: SourcesOptions): Promise<DesktopCapturerSource[]> {
  const { desktop, photographer, listScreens, listWindows } = await opening
  const [screens, windows] = await Promise.all([listScreens(), listWindows()])
  // A width of 0 asks for no pictures, which also spares the wait in prepare.
  const camera = thumbnailSize.width > 0 ? photographer : undefined
  // All windows at once, so that the time to draw is waited for only once.
  await camera?.prepare(windows.map(({ window }) => window))

  const sources: DesktopCapturerSource[] = []
  // One after another, because the pictures share one memory segment, and the next would overwrite
  // it.
  for (const { id, name, monitor } of screens) {
    const thumbnail = await camera?.take(desktop.root, monitor, thumbnailSize)
    sources.push({ id, name, ...(thumbnail && { thumbnail: pngAddress(thumbnail) }) })
  }
  for (const { id, name, window } of windows) {
    // A window that has gone since it was listed has no size, and stays in the list without a
    // picture.
    const size = camera && (await desktop.measure(window))
    const thumbnail = size && (await camera.take(window, { x: 0, y: 0, ...size }, thumbnailSize))
    const icon = fetchWindowIcons && (await readIcon(desktop, window))
    sources.push({
      ...{ id, name },
      ...(thumbnail && { thumbnail: pngAddress(thumbnail) }),
      ...(icon && { appIcon: pngAddress(icon) }),
    })
  }
  return sources
}

type Picture = { width: number; height: number; rgba: Uint8Array }

const pngAddress = ({ width, height, rgba }: Picture) =>
  `data:image/png;base64,${rgbaToPng(width, height, rgba).toString('base64')}`
