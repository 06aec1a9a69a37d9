import type { RowOut } from '@brondal/voice-link/command-text.ts'
import type { Properties } from './records/properties.ts'
import { addChannel, defaultChannel } from './world/channels.ts'
import { Reason } from './world/client-rows.ts'
import { createClient, enterServer, moveClient, removeClient } from './world/clients.ts'
import { tell } from './world/notify.ts'
import { findPerson } from './world/people.ts'
import { announceChannel } from './world/views.ts'
import type { Client, World } from './world/world.ts'

/** What a test can do to a running server: fill it, and let things go wrong. */
export type Scene = ReturnType<typeof createScene>

export function createScene(world: World) {
  const clientOf = (id: number): Client => {
    const client = world.clients.get(id)
    if (!client) throw new Error(`no client ${id} on the server`)
    return client
  }

  const counts = new Map<number, number>()

  return {
    /** Adds permanent channels and returns their ids. */
    addChannels: (channels: { name: string; parentId?: number; properties?: Properties }[]): number[] =>
      channels.map(({ name, parentId = 0, properties }) => {
        const parent = parentId === 0 ? world.root : world.channels.get(parentId)
        const channel = addChannel(
          world,
          { channel_name: name, channel_flag_permanent: '1', ...properties },
          parent,
        )
        announceChannel(world, channel, {})
        return channel.id
      }),

    /** Adds clients that are only seen, without a connection behind them, and returns their ids. */
    addClients: (clients: { nickname: string; channelId?: number; properties?: Properties }[]): number[] =>
      clients.map(({ nickname, channelId, properties }) => {
        const client = createClient({
          person: findPerson(world, Buffer.from(nickname.padStart(20)).toString('base64')),
          channel: world.channels.get(channelId ?? 0) ?? defaultChannel(world),
          properties: { client_nickname: nickname, ...properties },
          link: null,
          address: '',
        })
        enterServer(world, client)
        return client.id
      }),

    moveClient: (id: number, channelId: number) =>
      moveClient(world, clientOf(id), world.channels.get(channelId)!, { reason: Reason.userAction }),
    removeClient: (id: number, reason: number = Reason.serverLeft) =>
      removeClient(world, clientOf(id), { reason }),
    /** Says one frame after the other. */
    speak(id: number, codec: number, data: Uint8Array): void {
      const count = Math.max((counts.get(id) ?? 0) + 1, Math.round(performance.now() / 20))
      counts.set(id, count)
      const head = Buffer.of(codec, (count >> 8) & 0xff, count & 0xff)
      world.voice.hear(id, Buffer.concat([head, data]), false)
    },
    /** Sends any notification to everyone. */
    notify: (name: string, rows: RowOut | RowOut[]) => tell(world.clients.values(), name, rows),
    /** Ends a client's connection without a word, as a broken network does. */
    dropLink: (id: number) => clientOf(id).link?.destroy(),
    cutTransfers: () => world.transfers.cutAll(),
  }
}
