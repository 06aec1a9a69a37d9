/*
 * Shows a dialog with a camera list, a live preview and the background controls, and hands the
 * choice to share on confirmation. Preview and share get the same device and background, so people
 * send what they were just shown. The chosen id and the busy flag live here, and the busy flag
 * blocks confirming while an image is converted.
 */
import { useEffect, useState } from 'react'
import { ModalDialog } from '../../dialogs/ModalDialog.tsx'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useShownTab } from '../../store/client-store.ts'
import { useChosenBackground } from '../background/choice.ts'
import { findBroadcast } from '../own/broadcasts.ts'
import { share } from '../own/share.ts'
import { BackgroundChoice } from './BackgroundChoice.tsx'
import { CameraDevicePreview } from './CameraDevicePreview.tsx'

export function CameraPicker({ onClose }: { onClose(): void }) {
  const t = useT()
  const connectionId = useShownTab().connectionId!
  const cameras = useCameras()
  // Read once on opening, so that the device of a running camera broadcast is selected first.
  const [chosenId, choose] = useState(() => findBroadcast('camera')?.source?.deviceId)
  const background = useChosenBackground()
  const [isBusy, setBusy] = useState(false)
  // It opens with the list, and the keyboard is there.
  if (!cameras) return null
  // The chosen camera may be gone from the list, and then the first one counts: with b chosen and
  // only a and c left, a is used. An empty list gives undefined, which hides the preview and
  // blocks confirming.
  const { deviceId } = cameras.find((camera) => camera.deviceId === chosenId) ?? cameras[0] ?? {}

  return (
    <ModalDialog
      title={t('screenShare.chooseCamera')}
      icon="client-video_muted"
      width={460}
      act={t('screenShare.broadcast')}
      canConfirm={
        deviceId !== undefined && !isBusy && (background.mode !== 'image' || background.image !== '')
      }
      onConfirm={() => void share(connectionId, { mode: 'camera', deviceId: deviceId!, background })}
      onClose={onClose}
    >
      {deviceId !== undefined && <CameraDevicePreview deviceId={deviceId} background={background} />}
      {cameras.length > 0 ? (
        <label className="field">
          {t('screenShare.cameraDevice')}
          <select value={deviceId} onChange={({ target }) => choose(target.value)}>
            {cameras.map((camera, index) => (
              <option key={camera.deviceId} value={camera.deviceId}>
                {camera.label || t('screenShare.cameraFallback', { index: index + 1 })}
              </option>
            ))}
          </select>
        </label>
      ) : (
        <p className="muted">{t('screenShare.noCameras')}</p>
      )}
      <BackgroundChoice background={background} isBusy={isBusy} onBusy={setBusy} />
    </ModalDialog>
  )
}

/** The cameras, also those that people plug in now. */
function useCameras(): MediaDeviceInfo[] | undefined {
  // Undefined means that the first list is still awaited, and the dialog stays away until then. An
  // empty array means that no camera was found or that listing failed.
  const [cameras, setCameras] = useState<MediaDeviceInfo[]>()
  useEffect(() => {
    // One abort removes the listener and also makes a list still on its way be dropped.
    const closing = new AbortController()
    async function list() {
      const devices = await navigator.mediaDevices.enumerateDevices().catch(() => [])
      if (!closing.signal.aborted) setCameras(devices.filter(({ kind }) => kind === 'videoinput'))
    }
    void list()
    navigator.mediaDevices.addEventListener('devicechange', list, { signal: closing.signal })
    return () => closing.abort()
  }, [])
  return cameras
}
