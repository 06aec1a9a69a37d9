import { isAnySource } from '@brondal/shared/video/any-source.ts'
import { brondalInvoke } from '../../bridge/brondal.ts'
import { t } from '../../i18n/language.ts'
import { inTurn } from '../rtc/in-turn.ts'

type Size = { width: number; height: number; fps: number }

/** What the standard has, and the types of the pages do not know yet. */
type DisplayRequest = DisplayMediaStreamOptions & {
  monitorTypeSurfaces?: 'include' | 'exclude'
  controller?: CaptureController
}
declare class CaptureController {
  setFocusBehavior(behavior: 'no-focus-change'): void
}

declare class MediaStreamTrackProcessor {
  constructor(init: { track: MediaStreamTrack })
  readonly readable: ReadableStream<VideoFrame>
}

/** The main process can name only one source to Chromium. */
const captures = inTurn()

/**
 * Captures a screen or window as it was listed, without sound. People never share anything else than they have chosen:
 * whatever else comes is dropped.
 */
export const captureDesktopSource = (sourceId: string, size: Size): Promise<MediaStream> =>
  captures(() => capture(sourceId, size))

async function capture(sourceId: string, size: Size): Promise<MediaStream> {
  await brondalInvoke('media.setPreferredSource', { sourceId })
  try {
    const stream = await navigator.mediaDevices.getDisplayMedia(requestFor(sourceId, size))
    const [track] = stream.getVideoTracks()
    if (track && isChosen(track, sourceId) && (!isAnySource(sourceId) || (await showsSomething(track))))
      return stream
    console.warn('[screen-share] got', track?.label, 'in place of', sourceId)
    for (const other of stream.getTracks()) other.stop()
  } catch (error) {
    console.warn('[screen-share] capture failed (window closed?)', error)
  } finally {
    await brondalInvoke('media.setPreferredSource', { sourceId: '' }).catch(() => {})
  }
  throw new Error(t('screenShare.error.noScreenSource'))
}

function requestFor(sourceId: string, { width, height, fps }: Size): DisplayRequest {
  const atMost = (most: number) => ({ ideal: most, max: most })
  const video = { width: atMost(width), height: atMost(height), frameRate: atMost(fps) }
  // Else the shared window comes to the front, and people are somewhere else than they were.
  const controller = new CaptureController()
  controller.setFocusBehavior('no-focus-change')
  const request = { audio: false, controller }
  // The system's dialog begins with the kind that people have chosen.
  if (isAnySource(sourceId)) return { ...request, video: { ...video, displaySurface: surfaceOf(sourceId) } }
  const monitorTypeSurfaces = surfaceOf(sourceId) === 'window' ? 'exclude' : 'include'
  return { ...request, video, monitorTypeSurfaces }
}

/** A track bears the id of what it shows. Only its last number, which our own windows have, is not known before. */
const isChosen = (track: MediaStreamTrack, sourceId: string): boolean =>
  isAnySource(sourceId)
    ? track.getSettings().displaySurface === surfaceOf(sourceId)
    : withoutEnd(track.label) === withoutEnd(sourceId)

/** The track may be there while people still choose in the system's dialog. It ends when they choose nothing. */
async function showsSomething(track: MediaStreamTrack): Promise<boolean> {
  const pictures = new MediaStreamTrackProcessor({ track }).readable.getReader()
  const { value: first } = await pictures.read()
  first?.close()
  await pictures.cancel()
  return first !== undefined
}

const withoutEnd = (id: string) => id.slice(0, id.lastIndexOf(':'))

const surfaceOf = (sourceId: string) => (sourceId.startsWith('screen:') ? 'monitor' : 'window')
