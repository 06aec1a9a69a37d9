import { setTimeout as delay } from 'node:timers/promises'
import { defaultNativeAudioBackend } from '@brondal/shared/audio/backends.ts'
import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { isLinuxAlsaHardwareDeviceName } from '@brondal/shared/audio/linux-device-names.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { NativeAudioBackend } from '@brondal/shared/records/audio.ts'
import type { AudioDevice } from '@brondal/voice-engine/devices/device.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { Failure } from '../../i18n/failure.ts'
import { logDeviceOpen } from '../devices/log-open.ts'
import { pickSystemDefaultDevice, resolveNativeDeviceSelection } from '../devices/resolve.ts'

export type DeviceChoice = AudioDeviceSelection & { backend: NativeAudioBackend }
export type Direction = 'input' | 'output'

/** A sound server that does not answer counts as none before that. */
const DEVICES_TOLD_WITHIN_MS = 5000

/** The device that people speak into, or the one that they hear. The engine uses it until the next one runs. */
export function createDevice(engine: AudioEngine, direction: Direction) {
  const isInput = direction === 'input'
  const setBackend = isInput ? engine.set_capture_backend : engine.set_playback_backend
  const setDevice = isInput ? engine.set_capture_device : engine.set_playback_device
  let usedBackend = defaultNativeAudioBackend(process.platform)

  const devices = () => engine.available_devices()[`${direction}s` as const]
  const stream = () => engine.streams()[direction]

  /** Lists its devices. What is open goes on. */
  async function useBackend(backend: NativeAudioBackend): Promise<void> {
    if (backend === usedBackend) return
    const told = Promise.withResolvers<void>()
    const hearNoMore = engine.on('devices_changed', () => told.resolve())
    console.info(`[native-voice] ${direction} backend ${usedBackend} → ${backend}`)
    usedBackend = backend
    setBackend(backend)
    await Promise.race([told.promise, delay(DEVICES_TOLD_WITHIN_MS, undefined, { ref: false })])
    hearNoMore()
  }

  async function use(device: AudioDevice): Promise<void> {
    try {
      await setDevice(device.id)
    } catch (error) {
      const reason = errorMessage(error)
      throw new Failure('voice.deviceNotOpened', { device: device.name, reason }, { cause: error })
    }
  }

  /** What takes the place of a device that does not open. */
  function substituteFor(device: AudioDevice, failure: unknown): AudioDevice {
    const isBusyCard =
      isLinuxAlsaHardwareDeviceName(device.id) && /device unavailable/i.test(errorMessage(failure))
    const other = pickSystemDefaultDevice(devices())
    if (!other || other.id === device.id || (isInput && !isBusyCard)) throw failure
    console.warn(
      isBusyCard
        ? `[native-voice] ALSA hw busy — falling back to Pulse bridge ${other.id} (was ${device.id})`
        : `[native-voice] playback set_device failed for ${device.id}, using ${other.id} (${other.name})`,
    )
    return other
  }

  const opened = () => devices().find(({ id }) => id === stream()?.deviceId)

  return {
    useBackend,
    /** Undefined, too, when it is not listed any more. */
    opened,
    isStalled: () => stream()?.state === 'stalled',
    /** Among the devices of another backend, it only has to be open. */
    isMissing: (isBrowsing = false) => devices().length > 0 && !(isBrowsing ? stream() : opened()),

    /** Opens what people chose, or what comes closest. Does nothing where that is open and its blocks come. */
    async open({ backend, ...selection }: DeviceChoice): Promise<void> {
      await useBackend(backend)
      const resolution = resolveNativeDeviceSelection(devices(), selection)
      const { device } = resolution
      if (!device || (stream()?.deviceId === device.id && stream()?.state !== 'stalled')) return
      try {
        await use(device)
        logDeviceOpen(direction, selection.id, { ...resolution, device })
      } catch (failure) {
        const other = substituteFor(device, failure)
        await use(other)
        logDeviceOpen(direction, selection.id, { ...resolution, device: other, via: 'substitute' })
      }
    },
  }
}
