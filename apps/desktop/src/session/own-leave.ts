import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { EventKind } from '@brondal/shared/event-log/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import { t } from '../i18n/app-locale.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import { parseBigIntId, parseInteger, ViewReasonId } from '../protocol/values.ts'
import type { SessionCore, SessionPart } from './core.ts'
import { disconnectNoticeTitle } from './disconnect-reasons.ts'
import { leaveReason } from './event-log/leave-reason.ts'

const { Timeout, ChannelKick, ServerKick, Ban, ServerStopped, ServerShutdown } = ViewReasonId

/** The server says that we are gone, before the connection itself ends. */
export function createOwnLeave({ model, broadcast, service }: SessionCore) {
  return {
    handleSelfServerLeave(row) {
      const { client, state, ownChannelId } = model
      if (!client || (state !== 'connected' && state !== 'reconnecting')) return
      const reasonId = parseInteger(row.reasonid, -1)
      if (reasonId === ChannelKick) {
        const cid = parseBigIntId(row.cfid)
        const channel = cid ? service.resolveChannelLogName(cid) : ''
        service.pushEvent(ownChannelKickLine(row, channel), 'system', 'moved-kicked')
        return
      }

      const message = ownLeaveLine(reasonId, row)
      service.emitDisconnectSound(disconnectSound(reasonId))
      service.pushEvent(message, 'system', ownLeaveKind(reasonId))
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
        message: asPartOfLine(notice.message),
        serverName: model.serverInfo?.name || model.connectedAddress || undefined,
        timestamp: Date.now(),
      })
    },
  } satisfies SessionPart
}

/** The server took us out of a channel, but not off the server. */
export function ownChannelKickLine(row: NotifyRow, channelName: string): string {
  const channel = row.invokername?.trim() ? channelName : ''
  return (
    actorLine(row, 'ownLeave.kickedFromChannelBy', 'ownLeave.kickedFromChannel') +
    inBrackets(channel) +
    inBrackets(leaveReason(row))
  )
}

function ownLeaveLine(reasonId: number, row: NotifyRow): string {
  const reason = leaveReason(row)
  switch (reasonId) {
    case ServerStopped:
    case ServerShutdown:
      return t('ownLeave.serverClosed', { reason: inBrackets(reason) })
    case Timeout:
      return t('ownLeave.timeout', { reason: reason || 'timeout' })
    case ServerKick:
      return actorLine(row, 'ownLeave.kickedBy', 'disconnect.notice.kickedMessage') + inBrackets(reason)
    case Ban:
      return actorLine(row, 'ownLeave.bannedBy', 'ownLeave.banned') + inBrackets(reason)
    default:
      return reason || t('disconnect.notice.disconnectedMessage')
  }
}

/** What happened to us, and who did it where that is known. */
function actorLine({ invokername = '' }: NotifyRow, byName: TextKey, unnamed: TextKey): string {
  const name = invokername.trim()
  return name ? t(byName, { name }) : t(unnamed)
}

function inBrackets(text: string): string {
  return text.trim() && ` (${text.trim()})`
}

function ownLeaveKind(reasonId: number): EventKind {
  if (reasonId === ServerKick || reasonId === Ban) return 'moved-kicked'
  return reasonId === ServerStopped || reasonId === ServerShutdown ? 'server-closed' : 'disconnect'
}

function disconnectSound(reasonId: number): SoundEventKey {
  if (reasonId === Ban) return 'connection.banned'
  if (reasonId === ServerKick) return 'server.kicked'
  return reasonId === Timeout ? 'connection.disconnected.timeout' : 'connection.disconnected'
}
