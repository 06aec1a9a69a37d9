import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import type { CameraBackground } from '../background/choice.ts'
import { openCameraStream } from '../capture/camera.ts'
import { type CameraPicture, hasEffect, throughBackground } from '../capture/camera-background.ts'
import { CameraVideo } from '../own/CameraVideo.tsx'

/** How people would look to the others. The camera is on only as long as this is there. */
export function CameraDevicePreview({
  deviceId,
  background: { mode, image },
}: {
  deviceId: string
  background: CameraBackground
}) {
  const t = useT()
  const [{ stream, error }, show] = useState<{ stream?: MediaStream; error?: string }>({})

  useEffect(() => {
    let isShown = true
    let picture: CameraPicture | undefined
    async function open() {
      const background = { mode, image }
      const camera = await openCameraStream(deviceId, {
        width: { ideal: hasEffect(background) ? 640 : 960, max: 1280 },
        height: { ideal: hasEffect(background) ? 360 : 540, max: 720 },
        frameRate: { ideal: 24, max: 30 },
      })
      const opened = await throughBackground(camera, background)
      if (!isShown) return opened.end()
      picture = opened
      // The last picture of the one before stands until now.
      show({ stream: opened.stream })
      await opened.broken
      if (isShown) show({ error: t('video.backgroundFailed') })
    }
    open().catch((failure) => isShown && show({ error: errorText(failure) }))
    return () => {
      isShown = false
      picture?.end()
    }
  }, [deviceId, mode, image, t])

  return (
    <div className="camera-preview">
      {stream && <CameraVideo stream={stream} />}
      {!stream && !error && <p>{t('screenShare.loadingSources')}</p>}
      <ErrorMessage>{error}</ErrorMessage>
    </div>
  )
}
