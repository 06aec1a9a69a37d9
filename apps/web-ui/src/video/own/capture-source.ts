import { t } from '../../i18n/language.ts'
import type { CameraBackground } from '../background/choice.ts'
import { openCameraStream } from '../capture/camera.ts'
import { hasEffect, throughBackground } from '../capture/camera-background.ts'
import { captureDesktopSource } from '../capture/desktop-source.ts'
import type { CapturedSource } from './broadcasts.ts'
import { CAMERA_TARGET_BPS } from './budget.ts'
import { effectiveScreenPreset, resolveScreenPreset, type ScreenPreset } from './presets.ts'
import { fetchLimitKbps } from './server-rates.ts'

/** What people have chosen to send. */
export type Choice = ScreenChoice | CameraChoice
type ScreenChoice = { mode: 'screen'; sourceId: string; preset: ScreenPreset; withSound: boolean }
type CameraChoice = { mode: 'camera'; deviceId: string; background: CameraBackground }

const CAMERA_FPS = 30

/** Nothing is opened any more once it is not wanted. */
export const captureSource = async (
  connectionId: string,
  choice: Choice,
  isWanted: () => boolean,
): Promise<CapturedSource | undefined> =>
  choice.mode === 'screen' ? captureScreen(connectionId, choice, isWanted) : captureCamera(choice)

async function captureScreen(
  connectionId: string,
  { sourceId, preset: wanted }: ScreenChoice,
  isWanted: () => boolean,
): Promise<CapturedSource | undefined> {
  const limitKbps = await fetchLimitKbps(connectionId)
  if (!isWanted()) return undefined
  const preset = effectiveScreenPreset(wanted, limitKbps)
  const spec = resolveScreenPreset(preset, limitKbps)
  const stream = await captureDesktopSource(sourceId, spec)
  const track = stream.getVideoTracks()[0]!
  track.contentHint = spec.contentHint
  return {
    ...{ stream, track, fps: spec.fps, targetBps: spec.targetKbps * 1000, chosen: { sourceId, preset } },
    capturedAtMs: performance.now(),
    end: () => track.stop(),
  }
}

async function captureCamera({ deviceId: chosenId, background }: CameraChoice): Promise<CapturedSource> {
  const camera = await openCameraStream(chosenId, {
    width: { ideal: hasEffect(background) ? 960 : 1280, max: 1280 },
    height: { ideal: hasEffect(background) ? 540 : 720, max: 720 },
    frameRate: { ideal: CAMERA_FPS, max: CAMERA_FPS },
  })
  const deviceId = camera.getVideoTracks()[0]?.getSettings().deviceId
  const { stream, broken, busy, end } = await throughBackground(camera, background)
  const [track] = stream.getVideoTracks()
  if (!track) {
    end()
    throw new Error(t('screenShare.error.noCamera'))
  }
  return {
    ...{ stream, track, fps: CAMERA_FPS, targetBps: CAMERA_TARGET_BPS, deviceId, broken, busy, end },
    capturedAtMs: performance.now(),
  }
}
