import type { ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { t } from '../../i18n/app-locale.ts'

/** A file as the pages show it, whatever its name says. */
export function bufferToResult(data: Buffer): ServerIconResolution {
  if (data.length === 0) return failed(t('serverIcons.empty'))
  const type = detectImageMime(data)
  if (!type) return failed(t('serverIcons.unknownFormat'))
  return { status: 'loaded', url: `data:${type};base64,${data.toString('base64')}` }
}

export const failed = (errorMessage: string): ServerIconResolution => ({ status: 'error', errorMessage })

const FORMATS = [
  { type: 'image/png', begins: /^\x89PNG/, bytes: 8 },
  { type: 'image/jpeg', begins: /^\xff\xd8\xff/, bytes: 3 },
  { type: 'image/gif', begins: /^GIF8/, bytes: 6 },
  { type: 'image/webp', begins: /^RIFF....WEBP/s, bytes: 12 },
]

function detectImageMime(data: Buffer): string | undefined {
  const start = data.toString('latin1', 0, 12)
  return FORMATS.find(({ begins, bytes }) => data.length >= bytes && begins.test(start))?.type
}
