import type { EventKind } from '@brondal/shared/event-log/records.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, ViewReasonId } from '../../protocol/values.ts'
import { ownClientId } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { pushEvent, resolveChannelLogName } from '../event-log/log.ts'
import { ownChannelKickLine, ownLeaveLine } from '../event-log/own-leave-lines.ts'
import { emitDisconnectSound } from '../sounds/emit.ts'
import { setFinalState } from '../state.ts'
import { broadcastDisconnectNotice } from './disconnect-notice.ts'
import { disconnectNoticeTitle } from './disconnect-reasons.ts'
import { beginReconnect, stopAutoReconnect } from './reconnect.ts'
import { clearRemoteState } from './reset.ts'
import { cancelConnect } from './running-connect.ts'

const { Timeout, ChannelKick, ServerKick, Ban, ServerStopped, ServerShutdown } = ViewReasonId

/** Somebody leaves. If that is us, we are gone before the connection itself ends. */
export function noticeOwnLeave(session: SessionCore, row: NotifyRow): void {
  const clientId = parseInteger(row.clid, 0)
  if (clientId > 0 && clientId === ownClientId(session.model)) endOwnStay(session, row)
}

/** The server has taken us out, or gives no sign of life any more. */
export function endOwnStay(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const { client, state, ownChannelId } = model
  if (!client || (state !== 'connected' && state !== 'reconnecting')) return
  const reasonId = parseInteger(row.reasonid, -1)
  if (reasonId === ChannelKick) {
    const cid = parseBigIntId(row.cfid)
    const channel = cid ? resolveChannelLogName(model, cid) : ''
    pushEvent(session, ownChannelKickLine(row, channel), 'system', 'moved-kicked')
    return
  }

  const message = ownLeaveLine(reasonId, row)
  emitDisconnectSound(session, disconnectSound(reasonId))
  pushEvent(session, message, 'system', ownLeaveKind(reasonId))
  const isThrownOut = reasonId === ServerKick || reasonId === Ban
  const reconnecting = !isThrownOut && !!model.lastConnectParams
  const title = disconnectNoticeTitle(reasonId)
  broadcastDisconnectNotice(session, { title, message, reasonId, reconnecting })

  // An attempt to reconnect may have come only this far.
  cancelConnect(session)
  model.client = null
  if (reconnecting) {
    beginReconnect(session, ownChannelId)
  } else {
    stopAutoReconnect(session)
    setFinalState(session, 'disconnected')
    clearRemoteState(session)
  }
  client.disconnect().catch(() => {})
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
