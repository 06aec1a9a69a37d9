const FORMATS = [
  { type: 'image/png', at: 0, sign: '\x89PNG' },
  { type: 'image/jpeg', at: 0, sign: '\xff\xd8\xff' },
  { type: 'image/gif', at: 0, sign: 'GIF8' },
  { type: 'image/webp', at: 8, sign: 'WEBP' },
  { type: 'image/avif', at: 4, sign: 'ftypavi' },
  { type: 'image/x-icon', at: 0, sign: '\0\0\x01\0' },
]
const DRAWING = /^\s*<(?:svg|\?xml|!--|!doctype svg)/i

/** What begins like this, whatever its server or its name says. Undefined for all that is no picture. */
export function pictureType(bytes: Uint8Array): string | undefined {
  const start = Buffer.from(bytes.subarray(0, 100)).toString('latin1')
  const format = FORMATS.find(({ at, sign }) => start.startsWith(sign, at))
  return format?.type ?? (DRAWING.test(start) ? 'image/svg+xml' : undefined)
}
