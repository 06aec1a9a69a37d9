import type { AudioDevices } from '@brondal/voice-engine/device.ts'
import { expect, test, vi } from 'vitest'
import type { Session } from '../../session/session.ts'
import { createPageMicrophone } from './page-microphone.ts'

const devices = vi.hoisted((): AudioDevices => ({ inputs: [], outputs: [] }))
vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
vi.mock('@brondal/voice-engine/engine.ts', () => ({
  createAudioEngine: () => ({ initialize: async () => {}, available_devices: () => devices }),
}))

test.runIf(process.platform === 'linux')(
  'nobody hears what the speakers play, and people are told once',
  () => {
    const told: string[] = []
    const session = { service: { pushEvent: (line: string) => told.push(line) } } as unknown as Session
    const { isThere } = createPageMicrophone()
    const listen = (recordsSpeakers: boolean) => {
      Object.assign(devices, { recordsSpeakers })
      return [isThere(session), isThere(session), told.length]
    }
    expect(listen(false)).toEqual([true, true, 0])
    expect(listen(true)).toEqual([false, false, 1])
    expect(listen(false)).toEqual([true, true, 1])
    expect(listen(true)).toEqual([false, false, 2])
  },
)
