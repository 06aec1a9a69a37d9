import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished } from 'vitest'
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

/** Waits until a text is in the database, and all that came before it. A busy disk takes its time. */
export const whenSaved = (folder: string, text: string) =>
  soon(async () => {
    expect(await readFile(join(folder, 'server.db'), 'latin1')).toContain(text)
    // Until then, a kill takes it back.
    expect(await readFile(join(folder, 'server.db-journal'), 'latin1')).toBe('')
  })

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
