/** A large photo has as many. */
const MOST_PIXELS = 50_000_000
/** Lists show many icons at once. */
const MOST_PIXELS_OF_ICON = 4_000_000
const WIDEST_ICON = 32

/**
 * Takes images out of the page that would fill the computer's memory: a file of 50 kB can hold 400 million pixels, and
 * Chromium unpacks them all, however small it draws them. Whoever shows the image hears that it cannot be loaded.
 */
export function refuseHugeImages(): void {
  // This comes before the image is drawn, and it does not bubble.
  document.addEventListener('load', ({ target }) => isHuge(target) && refuse(target), true)
}

function isHuge(target: EventTarget | null): target is HTMLImageElement {
  if (!(target instanceof HTMLImageElement)) return false
  const pixels = target.naturalWidth * target.naturalHeight
  return pixels > MOST_PIXELS || (pixels > MOST_PIXELS_OF_ICON && target.width <= WIDEST_ICON)
}

function refuse(image: HTMLImageElement): void {
  console.warn(`[images] ${image.naturalWidth} × ${image.naturalHeight} pixels are too many`)
  image.src = 'data:,'
}
