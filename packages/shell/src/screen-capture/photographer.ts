import { setTimeout as delay } from 'node:timers/promises'
import type { CompositeExtension, ShmExtension, ShmSegment } from 'x11'
import type { XWindow } from '../system/x-server.ts'
import { shrink } from './shrink.ts'
import type { XDesktop } from './x-desktop.ts'

type Size = { width: number; height: number }

const AUTOMATIC = 0
const BYTES_PER_PIXEL = 4
/** Windows draw what was covered until now. */
const DRAWN_AFTER_MS = 100

/** Takes pictures of windows, also of what others lie over. */
export async function openPhotographer({ client, ask }: XDesktop) {
  const composite = await ask<CompositeExtension>((callback) => client.require('composite', callback))
  const memory = await ask<ShmExtension>((callback) => client.require('shm', callback))
  if (!composite || !memory) return undefined
  const prepared = new Set<XWindow>()
  let segment: ShmSegment | undefined
  const enlarge = (bytes: number) => {
    segment?.detach()
    return ask<ShmSegment>((callback) => memory.createSegment(bytes, callback))
  }

  return {
    /** From now on, as long as this connection is there, each of them is kept as a whole. */
    async prepare(windows: XWindow[]): Promise<void> {
      const others = windows.filter((window) => !prepared.has(window))
      for (const window of others) {
        composite.RedirectWindow(window, AUTOMATIC)
        prepared.add(window)
      }
      if (others.length > 0) await delay(DRAWN_AFTER_MS)
    },

    /** A part of a window, small enough for that size. Nothing when the window has gone. */
    async take(window: XWindow, { x, y, width, height }: Size & { x: number; y: number }, atMost: Size) {
      const bytes = width * height * BYTES_PER_PIXEL
      if (!segment || segment.size < bytes) segment = await enlarge(bytes)
      if (!segment) return undefined
      const { getImage, buffer: bgra } = segment
      const [allPlanes, inPixels] = [0xffffffff, 2] as const
      const image = await ask<{ depth: number; size: number }>((callback) =>
        getImage(window, x, y, width, height, allPlanes, inPixels, 0, callback),
      )
      const isUnderstood = image && (image.depth === 24 || image.depth === 32) && image.size === bytes
      return isUnderstood ? shrink({ width, height, bgra }, atMost) : undefined
    },
  }
}
