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
