import { soon } from '@brondal/shared/testing/soon.ts'
import { createStreams } from '@brondal/voice-engine/devices/streams.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { createLatestNews } from '@brondal/voice-engine/latest-news.ts'
import type { Streams } from '@brondal/voice-engine/sound.ts'
import { memoryDevices } from '@brondal/voice-engine/testing/memory-devices.ts'
import { onTestFinished } from 'vitest'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import type { NativeVoiceController } from '../contract.ts'
import { createLifecycle } from '../controller/lifecycle.ts'
import { createRestarts, type DeviceChoices, type DeviceControls } from '../controller/restarts.ts'

/**
 * A controller whose devices are kept in memory, with what people have chosen. The sound server has "mouth" and "ears"
 * from the beginning, ALSA only what leads there.
 */
export async function openDeviceController(chosen: Partial<DeviceChoices> = {}) {
  const choices = { ...DEFAULT_AUDIO_DEVICE_PREFERENCES, ...chosen }
  const pulse = memoryDevices()
  const alsa = memoryDevices()
  alsa.unplug(alsa.mouth)
  alsa.unplug(alsa.ears)
  const plugCard = (id: string) => {
    const kind = { driver: 'ALSA', isExclusive: id.includes(':hw:') }
    return id.includes('in:') ? alsa.plugInput(id, kind) : alsa.plugOutput(id, kind)
  }
  plugCard('ma-alsa-in:default')
  plugCard('ma-alsa-out:default')
  const latest = createLatestNews()
  let streams: Streams | null = null

  const engine = {
    async initialize() {
      const told = new Promise<void>((resolve) => latest.on('devices_changed', () => resolve()))
      streams = createStreams({
        news: latest.news,
        hear() {},
        fill() {},
        loadBackend: async (backend) => (backend === 'alsa' ? alsa : pulse).openSoundSystem,
      })
      await told
    },
    initialized: () => streams !== null,
    async finalize() {
      const last = streams
      streams = null
      await last?.close()
      latest.silence()
    },
    on: latest.on,
    available_devices: latest.devices,
    streams: latest.streams,
    set_capture_backend: (backend) => streams?.set_capture_backend(backend),
    set_playback_backend: (backend) => streams?.set_playback_backend(backend),
    set_capture_device: async (id) => streams?.set_capture_device(id),
    set_playback_device: async (id) => streams?.set_playback_device(id),
  } as AudioEngine

  const controller = {} as NativeVoiceController & DeviceControls
  const core = { engine, controller }
  Object.assign(controller, createLifecycle(core), createRestarts(core))
  await controller.softSwitchDevices(choices)
  await controller.initialize()
  onTestFinished(controller.shutdown)
  return {
    controller,
    choices,
    pulse,
    plugCard,
    /** Settles when they are open. */
    waitForDevices: (input: string | undefined, output: string | undefined) =>
      soon(() => {
        const { input: mouth, output: ears } = engine.streams()
        if (mouth?.deviceId !== input || ears?.deviceId !== output)
          throw new Error(`The devices are ${mouth?.deviceId} and ${ears?.deviceId}.`)
      }),
  }
}

/** For `ready` of a device that does not open. */
export function refuse(reason: string): Promise<never> {
  const refusal = Promise.reject(new Error(reason))
  refusal.catch(() => {})
  return refusal
}
