import type { ControllerCore, LifecycleOperations } from '../contract.ts'
import type { DeviceControls } from './restarts.ts'

export function createLifecycle({
  engine,
  controller,
}: ControllerCore & { controller: DeviceControls }): LifecycleOperations {
  let starting: Promise<void> | undefined

  async function start(): Promise<void> {
    await engine.initialize()
    controller.followDevices()
  }

  return {
    async initialize() {
      if (engine.initialized()) return
      starting ??= start().finally(() => {
        starting = undefined
      })
      await starting
    },
    isInitialized: engine.initialized,
    isAudible: () => engine.streams().output !== null,
    isCaptureLive: () => engine.streams().input?.state === 'running',
    async shutdown() {
      controller.leaveDevices()
      await engine.finalize()
    },
  }
}
