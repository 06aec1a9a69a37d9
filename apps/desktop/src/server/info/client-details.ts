import type { UserInfo } from '@brondal/shared/records/tree-info.ts'
import { queryClientInfo } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseTreeNumber } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'

/** The own client as plugins see it. Everything is null without a connection. */
export type OwnClientSnapshot = { clid: number | null; channelId: bigint | null; nickname: string | null }

export type ClientDetailOperations = {
  getOwnClientSnapshot(): OwnClientSnapshot
  /** Asks the server first. */
  getDetailedUserInfo(clientTreeId: string): Promise<UserInfo | null>
}

export function createClientDetails({ model, service }: SessionCore): ClientDetailOperations {
  /** Measured for this question. Servers are slow to tell it, and some never do. */
  async function queryPing(clientId: number): Promise<NotifyRow> {
    const rows = await service.execCommandCollectingNotifies(
      `getconnectioninfo clid=${clientId}`,
      ['notifyconnectioninfo'],
      2_000,
    )
    const itsRows = rows.filter(({ clid }) => clid === undefined || clid === String(clientId))
    const { connection_ping }: NotifyRow = Object.assign({}, ...itsRows)
    const ping = parseFloatValue(connection_ping, -1)
    // Always in milliseconds. Below 1 it would count as a part of a second later.
    return ping < 0 ? {} : { connection_ping: String(Math.round(ping)) }
  }

  return {
    getOwnClientSnapshot() {
      const clid = model.state === 'connected' ? service.ownClientId() : 0
      if (clid <= 0) return { clid: null, channelId: null, nickname: null }
      const nickname = model.clientMap.get(clid)?.nickname || null
      return { clid, channelId: model.ownChannelId || null, nickname }
    },

    async getDetailedUserInfo(clientTreeId) {
      const clientId = parseTreeNumber(clientTreeId, 'u-')
      const known = service.getUserInfo(clientTreeId)
      const { client } = model
      if (!known || clientId === undefined || !client) return known
      const nothing = (): NotifyRow => ({})
      const [details, ping] = await Promise.all([
        queryClientInfo(client, clientId).catch(nothing),
        queryPing(clientId).catch(nothing),
      ])
      // Whoever has left meanwhile must not come back into the model.
      if (model.client !== client || !model.clientMap.has(clientId)) return known
      service.captureClientProperties({ ...details, ...ping, clid: String(clientId) })
      const info = service.getUserInfo(clientTreeId)
      return info && { ...info, channelGroup: details.client_channel_group_name || info.channelGroup }
    },
  }
}
