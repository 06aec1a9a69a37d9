import type { ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { pictureDataUrl } from '../../pictures/picture-type.ts'
import { errorMessage } from '../../protocol/errors.ts'

/** A file as the pages show it, whatever its name says. */
export function bufferToResult(data: Buffer): ServerIconResolution {
  if (data.length === 0) return failed(t('serverIcons.empty'))
  try {
    const url = pictureDataUrl(data)
    return url ? { status: 'loaded', url } : failed(t('serverIcons.unknownFormat'))
  } catch (error) {
    return failed(errorMessage(error))
  }
}

export const failed = (errorMessage: string): ServerIconResolution => ({ status: 'error', errorMessage })
