import type { AudioDevices } from '@brondal/voice-engine/device.ts'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { isPageMicrophoneThere, watchPageMicrophone } from './page-microphone.ts'
import { openEvening } from './testing.ts'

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
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  for (const method of ['info', 'warn', 'debug'] as const) vi.spyOn(console, method).mockReturnValue()
})

test.runIf(process.platform === 'linux')(
  'nobody hears what the speakers play, and people are told once which microphone they have',
  async () => {
    const { voice, session, log } = await openEvening()
    watchPageMicrophone(voice)
    const isThere = () => isPageMicrophoneThere(voice, session)
    expect(isThere()).toBe(false)

    engine.isRunning = true
    let read = log().length
    const listen = (name: string) => {
      const inputs = name ? [{ id: name, name, driver: 'PulseAudio', isDefault: true }] : []
      engine.devices = { inputs, outputs: [], recordsSpeakers: !name }
      const answers = [isThere(), isThere()]
      const lines = log().slice(read)
      read += lines.length
      return [...answers, lines.join()]
    }
    const isMissing = expect.stringContaining('kein Mikrofon')
    expect(listen('Headset')).toEqual([true, true, ''])
    expect(listen('')).toEqual([false, false, isMissing])
    expect(listen('Webcam')).toEqual([true, true, 'Dein Mikrofon ist jetzt „Webcam“.'])
    expect(listen('')).toEqual([false, false, isMissing])
  },
)
