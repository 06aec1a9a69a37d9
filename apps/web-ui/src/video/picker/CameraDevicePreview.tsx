/*
 * Opens the selected camera, passes it through the chosen background and shows the result. A
 * change of either opens a new picture while the old one still runs, and the old one ends once the
 * new one has arrived. A ref holds the picture in use, so that a swap, a failure and unmounting
 * can each end it.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useRef, useState } from 'react'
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
  const [{ stream, isReady, error }, show] = useState<Shown>({})
  const open = useRef<CameraPicture>(undefined)

  useEffect(() => {
    // Belongs to one run of the effect. A picture that arrives after a newer choice or after
    // unmounting is ended at once and never shown.
    let isWanted = true
    async function change() {
      const picture = await openPicture(deviceId, { mode, image })
      if (!isWanted) return picture.end()
      // The one before stays until now.
      open.current?.end()
      open.current = picture
      const { stream, ready, broken } = picture
      // A picture without a ready promise counts as ready straight away; otherwise the hint stays
      // until the promise resolves.
      show({ stream, isReady: !ready })
      ready?.then(() => isWanted && show({ stream, isReady: true }))
      broken?.then(() => isWanted && show({ error: t('video.backgroundFailed') }))
    }
    change().catch((failure) => {
      if (!isWanted) return
      open.current?.end()
      show({ error: errorText(failure) })
    })
    return () => {
      isWanted = false
    }
  }, [deviceId, mode, image, t])
  // Kept apart from the effect above, whose cleanup runs at each change: ending the picture there
  // would leave a gap until the next one opens.
  useEffect(() => () => open.current?.end(), [])

  return (
    <div className="camera-preview">
      {stream && <CameraVideo stream={stream} />}
      {!stream && !error && <p>{t('screenShare.loadingSources')}</p>}
      {stream && !isReady && <p>{t('screenShare.applyingBackground')}</p>}
      <ErrorMessage>{error}</ErrorMessage>
    </div>
  )
}

type Shown = { stream?: MediaStream; isReady?: boolean; error?: string }

async function openPicture(deviceId: string, background: CameraBackground): Promise<CameraPicture> {
  // An effect lowers the ideal size from 960 by 540 to 640 by 360; the upper limits stay the same.
  const isChanged = hasEffect(background)
  const camera = await openCameraStream(deviceId, {
    width: { ideal: isChanged ? 640 : 960, max: 1280 },
    height: { ideal: isChanged ? 360 : 540, max: 720 },
    frameRate: { ideal: 24, max: 30 },
  })
  return throughBackground(camera, background)
}
