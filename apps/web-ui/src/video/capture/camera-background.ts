/** A camera as others see it. Its end switches the camera off. */
export type CameraPicture = { stream: MediaStream; end(): void }

/** Every picture of an own camera comes through here, whether it is sent or only previewed. */
export async function throughBackground(camera: MediaStream): Promise<CameraPicture> {
  return {
    stream: camera,
    end() {
      for (const track of camera.getTracks()) track.stop()
    },
  }
}
