export type Shown = {
  /** Of the server tab that the picture belongs to. A server at home may show what lies there. */
  connectionId?: string | null
  /** The main process keeps it for a week, as those of the catalogue. */
  isKept?: boolean
  /** There is room for a line that says why it cannot be shown. */
  hasWords?: boolean
  /** People show each other their photos. */
  mayBeLarge?: boolean
}

/**
 * Where a picture is found that lies on the web or in an imported pack. The main process gets it: our pages load nothing
 * from elsewhere, so that nobody learns anything from them. Other addresses stay as they are.
 */
export function pictureAddress(
  address: string,
  { connectionId, isKept = false, hasWords = false, mayBeLarge = false }: Shown = {},
): string {
  const url = URL.parse(address)
  if (url?.protocol === 'brd-soundpack:') return `${originOf(`${url.host}.brd-soundpack`)}${url.pathname}`
  if (!url || !/^https?:$/.test(url.protocol)) return address
  // Chromium asks each host for a few things at once, and waits. So a slow site holds up nobody's pictures but its own.
  const host = url.hostname.replace(/[^a-z\d.-]/g, '-')
  const query = new URLSearchParams({ url: url.href })
  if (connectionId) query.set('tab', connectionId)
  if (isKept) query.set('keep', '1')
  if (hasWords) query.set('words', '1')
  if (mayBeLarge) query.set('large', '1')
  return `${originOf(`${host}.brd-picture`)}/${window.brondal?.pictureKey}?${query}`
}

const originOf = (place: string) => window.location.origin.replace('//desktop.brd-app.', `//${place}.`)
