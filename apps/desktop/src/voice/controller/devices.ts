import { setTimeout as delay } from 'node:timers/promises'
import { defaultNativeAudioBackend } from '@brondal/shared/audio/backends.ts'
import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { type AudioDevice, DEVICE_BUSY } from '@brondal/voice-engine/device.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { Failure } from '../../i18n/failure.ts'
import { logDeviceOpen } from '../devices/log-open.ts'
import {
  type NativeDeviceResolution,
  pickSystemDefaultDevice,
  resolveNativeDeviceSelection,
} from '../devices/resolve.ts'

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
  let used: AudioDevice | undefined
  /** Those that were there together with the chosen device. One of them may have its name. */
  let others = { of: '', ids: new Set<string>() }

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
      used = device
    } catch (error) {
      const reason = errorMessage(error)
      throw new Failure('voice.deviceNotOpened', { device: device.name, reason }, { cause: error })
    }
  }

  /** What takes the place of a device that does not open. */
  function substituteFor(device: AudioDevice, failure: unknown): AudioDevice {
    const isBusyCard = device.isExclusive && errorMessage(Object(failure).cause) === DEVICE_BUSY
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

  function resolve(selection: AudioDeviceSelection): NativeDeviceResolution {
    const ids = new Set(devices().map(({ id }) => id))
    if (others.of !== selection.id || ids.has(selection.id)) others = { of: selection.id, ids: new Set() }
    if (ids.delete(selection.id)) others.ids = ids
    return resolveNativeDeviceSelection(devices(), selection, process.platform, others.ids)
  }

  return {
    useBackend,
    /** Undefined, too, when it is not listed any more. */
    opened,
    /** Whether or not it is listed. */
    inUse: () => (used?.id === stream()?.deviceId ? used : undefined),
    isStalled: () => stream()?.state === 'stalled',
    /** Among the devices of another backend, it only has to be open. */
    isMissing: (isBrowsing = false) => devices().length > 0 && !(isBrowsing ? stream() : opened()),

    /**
     * Opens what people chose, or what comes closest, and nothing when there is none. Does nothing where that is open and
     * its blocks come. After the signal it leaves all to others.
     */
    async open({ backend, ...selection }: DeviceChoice, signal?: AbortSignal): Promise<void> {
      await useBackend(backend)
      signal?.throwIfAborted()
      const resolution = resolve(selection)
      const { device } = resolution
      if (!device) return setDevice(null)
      // It may have been about to give way to another one.
      if (stream()?.deviceId === device.id && stream()?.state !== 'stalled') return setDevice(device.id)
      try {
        await use(device)
        logDeviceOpen(direction, selection.id, { ...resolution, device })
      } catch (failure) {
        signal?.throwIfAborted()
        const other = substituteFor(device, failure)
        await use(other)
        logDeviceOpen(direction, selection.id, { ...resolution, device: other, via: 'substitute' })
      }
    },
  }
}
