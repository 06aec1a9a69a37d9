/*
 * Answers what the side panel asks about a channel or a client, and sends the same records to the
 * pages when the selected node changes. Tree ids such as "ch-7" and "u-5" are looked up in the
 * model at each call, so a node that has left it yields null. The broadcasts compare with the
 * selected node first and send nothing for others; a channel change also goes on to the client
 * broadcast when the selected client is in that channel.
 */
import type { ChannelInfo, UserInfo } from '@brondal/shared/records/tree-info.ts'
import { parseTreeBigInt, parseTreeNumber } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'
import { fetchChannelDescription, fetchChannelProperties } from './channel-details.ts'
import { describeChannel } from './channel-info.ts'
import { describeClient } from './user-info.ts'

export type SidePanelOperations = {
  /** From what the session holds; null for a node that is no channel, or none any more. */
  getChannelInfo(channelTreeId: string): ChannelInfo | null
  /** Asks the server first. */
  refreshChannelInfo(channelTreeId: string): Promise<ChannelInfo | null>
  getUserInfo(clientTreeId: string): UserInfo | null
  /** Sends the pages what they show, if it is this channel or somebody in it. */
  broadcastSideInfoAfterChannelChange(channelId: bigint): void
  broadcastUserInfoIfSelected(clientId: number): void
}

/** What the pages show of the node that is selected in the tree. */
export function createSidePanel(core: SessionCore): SidePanelOperations {
  const { model, broadcast, service } = core
  // An id with another prefix does not parse and is looked up as 0.
  const findChannel = (treeId: string) => model.channelMap.get(parseTreeBigInt(treeId, 'ch-') ?? 0n)
  const findClient = (treeId: string) => model.clientMap.get(parseTreeNumber(treeId, 'u-') ?? 0)

  return {
    getChannelInfo(channelTreeId) {
      const channel = findChannel(channelTreeId)
      if (!channel) return null
      // The filter gives an iterator, which has no length, hence the spread into an array below.
      const people = model.clientMap.values().filter(({ channelID }) => channelID === channel.id)
      return describeChannel(channel, [...people].length)
    },

    async refreshChannelInfo(channelTreeId) {
      const channel = findChannel(channelTreeId)
      if (!channel) return null
      // Both fetches must end before the last line reads the channel anew; the one found above may
      // be outdated or gone by then.
      await fetchChannelProperties(core, channel.id)
      await fetchChannelDescription(core, channel.id)
      return service.getChannelInfo(channelTreeId)
    },

    getUserInfo(clientTreeId) {
      const client = findClient(clientTreeId)
      return client ? describeClient(client, model, client.id === service.ownClientId()) : null
    },

    broadcastSideInfoAfterChannelChange(channelId) {
      const selected = model.selectedNodeId ?? ''
      // At most one half of this method sends something: "ch-7" finds no client below, and "u-5"
      // equals no channel here.
      const channelInfo = selected === `ch-${channelId}` ? service.getChannelInfo(selected) : null
      if (channelInfo) broadcast('connection.channelInfoChanged', channelInfo)
      const client = findClient(selected)
      if (client?.channelID === channelId) service.broadcastUserInfoIfSelected(client.id)
    },

    broadcastUserInfoIfSelected(clientId) {
      const selected = `u-${clientId}`
      const userInfo = model.selectedNodeId === selected ? service.getUserInfo(selected) : null
      if (userInfo) broadcast('connection.userInfoChanged', userInfo)
    },
  }
}
