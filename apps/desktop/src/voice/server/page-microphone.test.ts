import type { AudioDevices } from '@brondal/voice-engine/device.ts'
import { expect, test, vi } from 'vitest'
import type { Session } from '../../session/session.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import { createPageMicrophone } from './page-microphone.ts'

const engine = vi.hoisted(() => ({ isRunning: false, devices: { inputs: [], outputs: [] } as AudioDevices }))
vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
vi.mock('@brondal/voice-engine/engine.ts', () => ({
  createAudioEngine: () => ({
    initialize: async () => {},
    watch_devices() {},
    initialized: () => engine.isRunning,
    available_devices: () => engine.devices,
  }),
}))

test.runIf(process.platform === 'linux')(
  'nobody hears what the speakers play, and people are told once which microphone they have',
  () => {
    const told: string[] = []
    const session = { service: { pushEvent: (line: string) => told.push(line) } } as unknown as Session
    const { watch, isThere } = createPageMicrophone({ ...DEFAULT_AUDIO_DEVICE_PREFERENCES })
    watch()
    expect(isThere(session)).toBe(false)

    engine.isRunning = true
    const listen = (name: string) => {
      const inputs = name ? [{ id: name, name, driver: 'PulseAudio', isDefault: true }] : []
      engine.devices = { inputs, outputs: [], recordsSpeakers: !name }
      return [isThere(session), isThere(session), told.splice(0).join()]
    }
    const isMissing = expect.stringContaining('kein Mikrofon')
    expect(listen('Headset')).toEqual([true, true, ''])
    expect(listen('')).toEqual([false, false, isMissing])
    expect(listen('Webcam')).toEqual([true, true, 'Dein Mikrofon ist jetzt „Webcam“.'])
    expect(listen('')).toEqual([false, false, isMissing])
  },
)
