import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/language.ts'

/** Opens a camera without sound. Where the chosen one is gone, any other will do. What fails says why to people. */
export async function openCameraStream(deviceId: string, video: MediaTrackConstraints): Promise<MediaStream> {
  const open = (device: ConstrainDOMString) =>
    navigator.mediaDevices.getUserMedia({ audio: false, video: { ...video, deviceId: device } })
  try {
    return await open({ exact: deviceId })
  } catch (error) {
    return open({ ideal: deviceId }).catch(() => {
      throw new Error(mapCameraCaptureError(error), { cause: error })
    })
  }
}

/** What people read when a camera does not open. */
function mapCameraCaptureError(error: unknown): string {
  const { name = '', message = '' } = Object(error) as Partial<Error>
  const key = TEXTS[name]
  if (key) return t(key)
  return message.trim() ? errorText(error) : t('screenShare.error.cameraFailed')
}

const TEXTS: Partial<Record<string, TextKey>> = {
  NotAllowedError: 'screenShare.error.cameraDenied',
  NotFoundError: 'screenShare.error.noCamera',
  NotReadableError: 'screenShare.error.cameraBusy',
  AbortError: 'screenShare.error.cameraBusy',
  OverconstrainedError: 'screenShare.error.cameraFailed',
}
