import { toStandIn } from '@brondal/shell/addresses.ts'

/**
 * What our pages may load: themes, texts and names of strangers have no way to tell anybody what people do or type. A
 * picture from the web comes under an address of ours, for which a page needs the key.
 */
export const PAGE_POLICY = [
  "default-src 'self' data: blob:",
  "script-src 'self' blob: 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self'",
  "img-src 'self' data: blob:",
  // What the computer plays comes from a port of its own.
  `connect-src 'self' data: blob: http://127.0.0.1:* ${toStandIn('brd-picture://*')} ${toStandIn('brd-soundpack://*')}`,
  `frame-src ${toStandIn('brd-app://player')}`,
].join('; ')

/** A development server writes scripts into its pages, and tells them of changes. */
export const DEVELOPMENT_POLICY = PAGE_POLICY.replace('script-src', "script-src 'unsafe-inline'").replace(
  'connect-src',
  'connect-src ws://127.0.0.1:*',
)

/** Of a page that loads nothing. */
export const TEXT_POLICY = "default-src 'unsafe-inline'"
