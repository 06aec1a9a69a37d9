import { readlinkSync } from 'node:fs'
import { createBroker, createClient } from 'dbus-native'
import { expect, onTestFinished, test, vi } from 'vitest'
import { comeFirst } from './come-first.ts'

const NAME = 'org.freedesktop.RealtimeKit1'

test.runIf(process.platform === 'linux')(
  'a thread asks for itself, and hears when it is refused',
  async () => {
    const bus = createBroker()
    onTestFinished(() => new Promise((resolve) => bus.close(() => resolve())))
    const address = await new Promise<string>((resolve) => bus.listen({}, (_, address) => resolve(address)))
    vi.stubEnv('DBUS_SYSTEM_BUS_ADDRESS', address)
    onTestFinished(() => void vi.unstubAllEnvs())
    await expect(comeFirst()).rejects.toThrow('refuses')

    const realtimeKit = createClient({ busAddress: address })
    onTestFinished(() => realtimeKit.close())
    await realtimeKit.requestName(NAME, 0)
    const asked: number[][] = []
    realtimeKit.exportInterface(
      { MakeThreadHighPriority: (...call: number[]) => void asked.push(call.slice(0, 2)) },
      '/org/freedesktop/RealtimeKit1',
      { name: NAME, methods: { MakeThreadHighPriority: ['ti', '', [], []] } },
    )
    await comeFirst()
    const threadId = readlinkSync('/proc/thread-self').split('/').at(-1)
    expect(asked.map(String)).toEqual([`${threadId},-11`])
  },
)
