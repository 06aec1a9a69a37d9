import type { CameraBackground } from '../background/choice.ts'
import { createBackgroundEffectStream } from '../background/effect.ts'
import { loadBackgroundImage } from '../background/stored-image.ts'

/** A camera as others see it. Its end switches the camera off. */
export type CameraPicture = {
  stream: MediaStream
  /** Until then people are part of their background. */
  ready?: Promise<void>
  /** From then on the picture stands still, and the camera has to be opened anew. */
  broken?: Promise<void>
  /** From then on people themselves are hidden at times. */
  busy?: Promise<void>
  end(): void
}

/** Whether something else than the room is seen. */
export const hasEffect = ({ mode, image }: CameraBackground): boolean =>
  mode === 'blur' || (mode === 'image' && image !== '')

/** Every picture of an own camera comes through here, whether it is sent or only previewed. */
export async function throughBackground(
  camera: MediaStream,
  background: CameraBackground,
): Promise<CameraPicture> {
  const [track] = camera.getVideoTracks()
  if (!track || !hasEffect(background)) return { stream: camera, end: () => endAll(camera) }
  try {
    const image = background.mode === 'image' ? await loadBackgroundImage(background.image) : undefined
    const effect = await createBackgroundEffectStream(track, image)
    return { ...effect, end: () => endAll(camera, effect.stream) }
  } catch (error) {
    endAll(camera)
    throw error
  }
}

function endAll(...streams: MediaStream[]): void {
  for (const stream of streams) for (const track of stream.getTracks()) track.stop()
}
