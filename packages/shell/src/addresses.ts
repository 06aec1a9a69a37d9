/**
 * Chromium opens no pages at schemes of our own, so each such address has a stand-in that it does open:
 * `brd-app://desktop/index.html` is `http://desktop.brd-app.brondal.localhost/index.html`. The application never
 * sees the stand-ins.
 */
export const SITE = 'brondal.localhost'

const WEB_SCHEMES = new Set(['http', 'https', 'file', 'chrome', 'chrome-error', 'devtools'])
const OWN_ADDRESS = /^([a-z][a-z\d+-]*):\/\/([^/?#]+)(.*)$/is
const STAND_IN = new RegExp(
  `^http://([^/?#]+)\\.([a-z\\d+-]+)\\.${RegExp.escape(SITE)}(?=[/?#]|$)(.*)$`,
  'is',
)

export function toStandIn(address: string): string {
  const [, scheme, host, rest] = OWN_ADDRESS.exec(address) ?? []
  if (!scheme || WEB_SCHEMES.has(scheme.toLowerCase())) return address
  return `http://${host}.${scheme}.${SITE}${rest}`
}

export function fromStandIn(address: string): string {
  const [, host, scheme, rest] = STAND_IN.exec(address) ?? []
  return scheme ? `${scheme}://${host}${rest}` : address
}

/**
 * Each window begins at an address that only names it, with a start page. That leads on to what the application wants
 * the window to show. So the first window opens with Chromium, before anybody knows that, and all windows are told
 * from each other however they were opened.
 */
export function startAddress(window: number, firstPage: string): string {
  // Chromium shows the start page until the first one is drawn, but only if both have the same origin.
  const { host } = new URL(toStandIn(firstPage) || `http://${SITE}`)
  return `http://${isOurs(host) ? host : SITE}${START_PATH}${window}`
}

/** No page of the application is there. */
export const START_PATH = '/.window/'

export function windowOf(address: string): number | undefined {
  const { host, pathname } = URL.parse(address) ?? {}
  return isOurs(host) && pathname?.startsWith(START_PATH)
    ? Number.parseInt(pathname.slice(START_PATH.length), 10)
    : undefined
}

const isOurs = (host = '') => `.${host}`.endsWith(`.${SITE}`)
