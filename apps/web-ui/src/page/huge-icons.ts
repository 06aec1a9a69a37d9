/** Lists show many icons at once, and Chromium unpacks each of them whole, however small it draws it. */
const MOST_PIXELS_OF_ICON = 4_000_000
const WIDEST_ICON = 32

/** Takes icons out of the page that have as many pixels as a photo. Whoever shows one hears that it cannot be loaded. */
export function refuseHugeIcons(): void {
  // This comes before the image is drawn, and it does not bubble.
  document.addEventListener('load', ({ target }) => isHuge(target) && refuse(target), true)
}

function isHuge(target: EventTarget | null): target is HTMLImageElement {
  if (!(target instanceof HTMLImageElement)) return false
  return target.width <= WIDEST_ICON && target.naturalWidth * target.naturalHeight > MOST_PIXELS_OF_ICON
}

function refuse(image: HTMLImageElement): void {
  console.warn(`[images] ${image.naturalWidth} × ${image.naturalHeight} pixels are too many`)
  image.src = 'data:,'
}
