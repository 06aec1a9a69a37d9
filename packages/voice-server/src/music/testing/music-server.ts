import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'
import type { VoiceServerOptions } from '../../server.ts'
import type { TestClient } from '../../testing/test-client.ts'
import { serverWith } from '../../testing/test-server.ts'

/** A server with a bot in its "Music room", where everybody goes whom `inRoom` names. */
export async function serverWithBot<Names extends string[]>(
  nicknames: [...Names],
  inRoom: number,
  options: VoiceServerOptions = {},
) {
  const { server, clients } = await serverWith(nicknames, { jukebox: true, ...options })
  const channels = await clients[0]!.ask('channellist')
  const cid = channels.find(({ channel_name }) => channel_name === 'Music room')!.cid!
  for (const client of clients.slice(0, inRoom)) await client.ask('clientmove', { clid: client.id, cid })
  await clients[0]!.ask('clientlist')
  return { server, clients, cid, bot: botOf(clients[0]!) }
}

/** The bot that somebody sees, by the ids with which commands name it. */
export function botOf({ heard }: TestClient) {
  const row = heard.flatMap(({ rows }) => rows).findLast(({ client_type }) => client_type === '4')!
  const [bot_id, playlist_id] = [row.client_database_id!, row.client_playlist_id!]
  return { clid: row.clid!, bot_id, playlist_id }
}

/** A web server, which answers its address. */
export async function serveWeb(answer: RequestListener): Promise<string> {
  const server = createServer(answer).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => {
    server.closeAllConnections()
    server.close()
  })
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}
