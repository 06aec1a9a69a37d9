import { classifyChannelJoinError } from '@brondal/shared/channels/join-errors.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { SessionCore } from '../../session/core.ts'
import { sendClientMove } from '../clients/client-move.ts'

export type ChannelJoinOperations = {
  /** Moves the own client into a channel; answers its tree id. */
  joinChannel(channelTreeId: string, password?: string): Promise<string>
  /** Keeps the password of the channel that the own client is in, for the automatic reconnect. */
  rememberOwnChannelPassword(channelId: bigint, password?: string): void
}

const OWN_SWITCH_MS = 1_500

export function createChannelJoin(core: SessionCore): ChannelJoinOperations {
  const { model, service } = core

  return {
    async joinChannel(channelTreeId, password) {
      service.requireConnectedClient()
      const channel = model.channelMap.get(parseTreeBigInt(channelTreeId, 'ch-') ?? 0n)
      if (!channel) throw new Error('Ungültiger Channel')
      const name = service.resolveChannelLogName(channel.id)
      service.logSystem(`Wechsle in ${name} …`)
      service.setSelfChannelSwitchUntil(Date.now() + OWN_SWITCH_MS)
      try {
        await sendClientMove(core, service.ownClientId(), channel.id, password)
      } catch (error) {
        service.setSelfChannelSwitchUntil(0)
        throw new Error(classifyChannelJoinError(error).message, { cause: error })
      }
      // The move itself comes as a notification, and so may the next one already, if somebody moved us on.
      service.rememberOwnChannelPassword(channel.id, password)
      service.logSystem(`${name} betreten`)
      return channelTreeId
    },

    rememberOwnChannelPassword(channelId, password) {
      if (!model.lastConnectParams) return
      const channelPassword = password ? { channelId, password } : undefined
      model.lastConnectParams = { ...model.lastConnectParams, channelPassword }
    },
  }
}
