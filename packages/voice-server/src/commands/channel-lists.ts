import { Refusal } from '../errors.ts'
import { channelRow, channelRows } from '../world/channels.ts'
import { mustHave, passes } from '../world/permissions.ts'
import { channelNamed } from '../world/values.ts'
import { subscribe, subscriptionsLeft, unsubscribe } from '../world/views.ts'
import type { Channel } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

export const channelLists: Commands = {
  channellist: ({ world, client, reply }) => reply(channelRows(world, client)),

  channelinfo: (ask) => {
    const channel = channelNamed(ask, ask.row.cid)
    mustHave(ask.world, ask.client, 'b_channel_info_view', channel)
    const channel_description = mayReadDescription(ask, channel)
      ? channel.properties.channel_description!
      : ''
    ask.reply({ ...channelRow(channel, ask.client.hidden), channel_description }, 'notifychannelinfo')
  },

  channelgetdescription: (ask) => {
    const channel = channelNamed(ask, ask.row.cid)
    if (!mayReadDescription(ask, channel)) {
      throw new Refusal('missingPermission', { permission: 'i_channel_description_view_power' })
    }
    const { channel_description } = channel.properties
    ask.reply({ cid: channel.id, channel_description: channel_description! }, 'notifychanneldescription')
  },

  channelsubscribe: (ask) => {
    const { world, client } = ask
    const news = named(ask).filter((channel) => !client.subscriptions.has(channel))
    if (news.length > subscriptionsLeft(world, client))
      throw new Refusal('missingPermission', { permission: 'i_client_max_channel_subscriptions' })
    subscribe(world, client, news)
  },
  channelunsubscribe: (ask) => unsubscribe(ask.client, named(ask)),
  channelsubscribeall: ({ world, client }) => {
    client.subscribesToAll = true
    subscribe(world, client, [...world.channels.values()])
  },
  channelunsubscribeall: ({ world, client }) => {
    client.subscribesToAll = false
    unsubscribe(client, [...world.channels.values()])
  },
}

/** Each channel once, however often it is named: its people are told for each. */
function named(ask: Ask): Channel[] {
  return [...new Set(ask.rows.map(({ cid }) => channelNamed(ask, cid)))]
}

function mayReadDescription({ world, client }: Ask, channel: Channel): boolean {
  return passes(world, client, 'description_view', channel)
}
