import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { startVoiceServer } from '@brondal/voice-server/server.ts'

/** A voice server in a process of its own, whose work can be told from that of the measurement. */
export async function startServerProcess() {
  const child = fork(fileURLToPath(import.meta.url), [], { execArgv: [] })
  const [port] = (await once(child, 'message')) as [number]
  return {
    port,
    /** All that its threads have worked until now. */
    async workedMs(): Promise<number> {
      child.send('work?')
      const [ms] = (await once(child, 'message')) as [number]
      return ms
    },
    close: () => void child.kill(),
  }
}

if (process.send && import.meta.main) {
  const { port } = await startVoiceServer()
  process.on('message', () => {
    const { user, system } = process.cpuUsage()
    process.send!((user + system) / 1000)
  })
  process.send(port)
}
