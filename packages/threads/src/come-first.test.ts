import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { createBroker, createClient } from 'dbus-native'
import { expect, onTestFinished, test } from 'vitest'

const NAME = 'org.freedesktop.RealtimeKit1'
const SCRIPT = `
  import { readlinkSync } from 'node:fs'
  import { comeFirst } from "${import.meta.resolve('./come-first.ts')}"
  const refusal = await comeFirst().catch((error) => error.message)
  process.stdout.write(refusal ?? readlinkSync('/proc/thread-self').split('/').at(-1))
`

test.runIf(process.platform === 'linux')(
  'a thread asks for itself, and hears when it is refused',
  async () => {
    const bus = createBroker()
    onTestFinished(() => new Promise((resolve) => bus.close(() => resolve())))
    const address = await new Promise<string>((resolve) => bus.listen({}, (_, address) => resolve(address)))
    // The system bus that a process has found first is the one that it keeps.
    const env = { ...process.env, DBUS_SYSTEM_BUS_ADDRESS: address }
    const run = promisify(execFile)
    const comeFirst = () => run(process.execPath, ['--input-type=module', '--eval', SCRIPT], { env })
    expect((await comeFirst()).stdout).toContain('refuses')

    const realtimeKit = createClient({ busAddress: address })
    onTestFinished(() => realtimeKit.close())
    await realtimeKit.requestName(NAME, 0)
    const asked: number[][] = []
    realtimeKit.exportInterface(
      { MakeThreadHighPriority: (...call: number[]) => void asked.push(call.slice(0, 2)) },
      '/org/freedesktop/RealtimeKit1',
      { name: NAME, methods: { MakeThreadHighPriority: ['ti', '', [], []] } },
    )
    const { stdout: threadId } = await comeFirst()
    expect(asked.map(String)).toEqual([`${threadId},-11`])
  },
)
