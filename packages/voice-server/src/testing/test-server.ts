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
