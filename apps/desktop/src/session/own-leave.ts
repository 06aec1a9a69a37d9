import type { NotifyRow } from '../protocol/rows.ts'
import { parseBigIntId, parseInteger, ViewReasonId } from '../protocol/values.ts'
import type { SessionCore } from './core.ts'
import { disconnectNoticeTitle } from './disconnect-reasons.ts'
import type { OwnLeaveOperations } from './operations.ts'

const { Timeout, ChannelKick, ServerKick, Ban, ServerStopped, ServerShutdown } = ViewReasonId

/** The server says that we are gone, before the connection itself ends. */
export function createOwnLeave({ model, broadcast, service }: SessionCore): OwnLeaveOperations {
  return {
    handleSelfServerLeave(row) {
      const { client, state, ownChannelId } = model
      if (!client || (state !== 'connected' && state !== 'reconnecting')) return
      const reasonId = parseInteger(row.reasonid, -1)
      if (reasonId === ChannelKick) {
        const cid = parseBigIntId(row.cfid)
        service.pushEvent(ownChannelKickLine(row, cid ? service.resolveChannelLogName(cid) : ''), 'system')
        return
      }

      const message = ownLeaveLine(reasonId, row)
      service.emitDisconnectSound(disconnectSound(reasonId))
      service.pushEvent(message, 'system')
      const isThrownOut = reasonId === ServerKick || reasonId === Ban
      const reconnecting = !isThrownOut && !!model.lastConnectParams
      service.broadcastDisconnectNotice({
        title: disconnectNoticeTitle(reasonId),
        message,
        reasonId,
        reconnecting,
      })

      // An attempt to reconnect may have come only this far.
      service.cancelConnect()
      service.stopConnectionKeepalive()
      model.client = null
      if (reconnecting) {
        service.beginReconnect(ownChannelId)
      } else {
        service.stopAutoReconnect()
        service.setFinalState('disconnected')
        service.clearRemoteState()
      }
      client.disconnect().catch(() => {})
    },

    broadcastDisconnectNotice(notice) {
      broadcast('connection.disconnected', {
        reconnecting: false,
        ...notice,
        serverName: model.serverInfo?.name || model.connectedAddress || undefined,
        timestamp: Date.now(),
      })
    },
  }
}

/** The server took us out of a channel, but not off the server. */
export function ownChannelKickLine(row: NotifyRow, channelName: string): string {
  const channel = row.invokername?.trim() ? channelName : ''
  return kickLine('aus dem Channel gekickt', row) + inBrackets(channel) + inBrackets(row.reasonmsg)
}

function ownLeaveLine(reasonId: number, row: NotifyRow): string {
  const reason = row.reasonmsg?.trim()
  switch (reasonId) {
    case ServerStopped:
    case ServerShutdown:
      return `Server has been closed${inBrackets(reason)}.`
    case Timeout:
      return `Connection lost (${reason || 'timeout'}).`
    case ServerKick:
      return kickLine('vom Server gekickt', row) + inBrackets(reason)
    case Ban:
      return kickLine('vom Server gebannt', row) + inBrackets(reason)
    default:
      return reason || 'Verbindung vom Server getrennt.'
  }
}

function kickLine(what: string, { invokername = '' }: NotifyRow): string {
  return invokername.trim() ? `"${invokername.trim()}" hat Sie ${what}` : `Sie wurden ${what}`
}

function inBrackets(text = ''): string {
  return text.trim() && ` (${text.trim()})`
}

function disconnectSound(reasonId: number): string {
  if (reasonId === Ban) return 'connection.banned'
  if (reasonId === ServerKick) return 'server.kicked'
  return reasonId === Timeout ? 'connection.disconnected.timeout' : 'connection.disconnected'
}
