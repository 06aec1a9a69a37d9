import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { startVoiceServer, type VoiceServerOptions } from '../server.ts'
import { connectTestClient } from './test-client.ts'

/** A server that ends with the test, with one person on it after the other: the first is administrator. */
export async function serverWith<Names extends string[]>(
  nicknames: [...Names],
  options: VoiceServerOptions = {},
) {
  const server = await startVoiceServer(options)
  onTestFinished(() => server.close())
  const clients = []
  for (const nickname of nicknames) clients.push(await connectTestClient(server.port, nickname))
  return { server, clients: clients as { [Position in keyof Names]: (typeof clients)[number] } }
}

export async function temporaryFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'voice-server-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  return folder
}

/** A server in a process of its own, which keeps what it knows in a folder. */
export async function startKillableServer(folder: string) {
  const server = fork(new URL('server-process.ts', import.meta.url), [folder])
  const kill = async () => {
    if (server.kill('SIGKILL')) await once(server, 'exit')
  }
  onTestFinished(kill)
  const [{ port }] = (await once(server, 'message')) as [{ port: number }]
  return { port, kill }
}
