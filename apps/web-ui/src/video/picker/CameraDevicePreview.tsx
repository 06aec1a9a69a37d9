import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { openCameraStream } from '../capture/camera.ts'
import { type CameraPicture, throughBackground } from '../capture/camera-background.ts'
import { CameraVideo } from '../own/CameraVideo.tsx'

/** How people would look to the others. The camera is on only as long as this is there. */
export function CameraDevicePreview({ deviceId }: { deviceId: string }) {
  const t = useT()
  const [{ stream, error }, show] = useState<{ stream?: MediaStream; error?: string }>({})

  useEffect(() => {
    let isShown = true
    let picture: CameraPicture | undefined
    async function open() {
      const opened = await throughBackground(
        await openCameraStream(deviceId, {
          width: { ideal: 960, max: 1280 },
          height: { ideal: 540, max: 720 },
          frameRate: { ideal: 24, max: 30 },
        }),
      )
      if (!isShown) return opened.end()
      picture = opened
      show({ stream: opened.stream })
    }
    show({})
    open().catch((failure) => isShown && show({ error: errorText(failure) }))
    return () => {
      isShown = false
      picture?.end()
    }
  }, [deviceId])

  return (
    <div className="camera-preview">
      {stream && <CameraVideo stream={stream} />}
      {!stream && !error && <p>{t('screenShare.loadingSources')}</p>}
      <ErrorMessage>{error}</ErrorMessage>
    </div>
  )
}
