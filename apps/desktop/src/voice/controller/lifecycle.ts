import { keptBeside } from '../../application/kept.ts'
import type { VoiceController } from './controller.ts'
import { followDevices, leaveDevices } from './restarts.ts'

const startOf = keptBeside((_: VoiceController) => ({ running: undefined as Promise<void> | undefined }))

/** Settles when people can be introduced and the gate be opened. It waits for no device: sound begins with the first. */
export async function initialize(controller: VoiceController): Promise<void> {
  if (controller.engine.initialized()) return
  const start = startOf(controller)
  start.running ??= begin(controller).finally(() => {
    start.running = undefined
  })
  await start.running
}

async function begin(controller: VoiceController): Promise<void> {
  await controller.engine.initialize()
  followDevices(controller)
}

export async function shutdown(controller: VoiceController): Promise<void> {
  leaveDevices(controller)
  await controller.engine.finalize()
}

/** Whether there are speakers. Without them the engine does not count as open. */
export const isAudible = ({ engine }: VoiceController) => engine.streams().output !== null

/** Whether the microphone's blocks come. */
export const isCaptureLive = ({ engine }: VoiceController) => engine.streams().input?.state === 'running'
