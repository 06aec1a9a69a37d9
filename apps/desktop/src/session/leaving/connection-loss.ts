import { t } from '../../i18n/app-locale.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import type { SessionCore } from '../core.ts'
import { logSystem, pushEvent } from '../event-log/log.ts'
import { emitGenericDisconnectSoundIfNeeded } from '../sounds/emit.ts'
import { setFinalState } from '../state.ts'
import { broadcastDisconnectNotice } from './disconnect-notice.ts'
import {
  formatDisconnectReason,
  isChangeOfLine,
  isIdleTimeout,
  lossNoticeTitle,
  shouldAutoReconnect,
} from './disconnect-reasons.ts'
import { beginReconnect, isReconnectInProgress, stopAutoReconnect } from './reconnect.ts'
import { clearRemoteState } from './reset.ts'

/** The connection has ended by itself. */
export function handleProtocolDisconnected(
  session: SessionCore,
  client: NativeProtocolClient,
  error?: Error,
): void {
  const { model } = session
  if (model.client !== client) return
  const wasConnected = model.state === 'connected'
  const { ownChannelId } = model
  model.client = null
  const willReconnect = wasConnected && !!model.lastConnectParams && shouldAutoReconnect(error)
  reportLoss(session, error, willReconnect)

  if (willReconnect) {
    beginReconnect(session, ownChannelId, { atOnce: isChangeOfLine(error) })
    return
  }
  // An attempt to reconnect fails over this, and plans the next one.
  if (isReconnectInProgress(session)) return
  stopAutoReconnect(session)
  if (wasConnected) emitGenericDisconnectSoundIfNeeded(session)
  setFinalState(session, error ? 'error' : 'disconnected')
  clearRemoteState(session)
}

function reportLoss(session: SessionCore, error: Error | undefined, reconnecting: boolean): void {
  // People come back before they have read a notice.
  if (!error || (reconnecting && isChangeOfLine(error))) {
    logSystem(session, error?.message ?? t('disconnect.notice.disconnectedLog'), 'disconnect')
    return
  }
  const reason = formatDisconnectReason(error.message)
  const [line, message] = isIdleTimeout(error)
    ? [t('disconnect.notice.timeoutLog'), t('disconnect.notice.timeoutLog')]
    : [t('disconnect.notice.disconnectedWithReason', { reason }), reason]
  pushEvent(session, line, 'error', 'disconnect')
  broadcastDisconnectNotice(session, { title: lossNoticeTitle(error), message, reconnecting })
}
