/*
 * Handles the end of a connection, whether the protocol client reports it or the user asks for it.
 * A reported loss is first told to the user and then either starts a reconnect or brings the
 * session to its final state. A requested disconnect stops all timers and attempts, lets go of the
 * client and says goodbye within a time limit. Both paths work on the shared model, where the
 * client reference and the connect generation show whether an event or a wait still concerns the
 * current connection.
 */
import { t } from '../i18n/app-locale.ts'
import type { SessionCore, SessionPart } from './core.ts'
import {
  formatDisconnectReason,
  isChangeOfLine,
  isIdleTimeout,
  lossNoticeTitle,
  shouldAutoReconnect,
} from './disconnect-reasons.ts'
import { waitAtMost } from './time-limit.ts'

const DISCONNECT_WAIT_MS = 2_000

export function createConnectionLoss({ model, service }: SessionCore) {
  function reportLoss(error: Error | undefined, reconnecting: boolean) {
    // People come back before they have read a notice.
    if (!error || (reconnecting && isChangeOfLine(error))) {
      service.logSystem(error?.message ?? t('disconnect.notice.disconnectedLog'), 'disconnect')
      return
    }
    const reason = formatDisconnectReason(error.message)
    const [line, message] = isIdleTimeout(error)
      ? [t('disconnect.notice.timeoutLog'), t('disconnect.notice.timeoutLog')]
      : [t('disconnect.notice.disconnectedWithReason', { reason }), reason]
    service.pushEvent(line, 'error', 'disconnect')
    service.broadcastDisconnectNotice({ title: lossNoticeTitle(error), message, reconnecting })
  }

  return {
    handleProtocolDisconnected(client, error) {
      if (model.client !== client) return
      // Read before the calls below, since beginReconnect and setFinalState can change the state.
      const wasConnected = model.state === 'connected'
      const { ownChannelId } = model
      service.stopConnectionKeepalive()
      // From here on a second report of the same client fails the check above, so a loss is
      // handled once.
      model.client = null
      const willReconnect = wasConnected && !!model.lastConnectParams && shouldAutoReconnect(error)
      reportLoss(error, willReconnect)

      if (willReconnect) {
        service.beginReconnect(ownChannelId, { atOnce: isChangeOfLine(error) })
        return
      }
      // An attempt to reconnect fails over this, and plans the next one.
      if (service.isReconnectInProgress()) return
      service.stopAutoReconnect()
      if (wasConnected) service.emitGenericDisconnectSoundIfNeeded()
      service.setFinalState(error ? 'error' : 'disconnected')
      service.clearRemoteState()
    },

    async disconnect(reason) {
      const { client, state } = model
      service.stopAutoReconnect()
      service.stopConnectionKeepalive()
      service.cancelConnect()
      // Must be read after cancelConnect, which may raise the generation itself; otherwise the
      // comparison after the wait would take that for a new connect.
      const generation = model.connectGeneration
      model.client = null
      model.state = 'disconnected'
      if (client) {
        await waitAtMost(DISCONNECT_WAIT_MS, client.disconnect(reason)).catch((error) =>
          service.pushFailure('connection.disconnectFailed', error, 'warn'),
        )
      }
      // A new connect may have begun meanwhile: the session is no longer ours to clear.
      if (model.connectGeneration !== generation) return model.state
      if (state === 'connected') service.emitGenericDisconnectSoundIfNeeded()
      service.setFinalState('disconnected')
      service.clearRemoteState()
      return model.state
    },

    async shutdown(reason) {
      await service.disconnect(reason)
    },
  } satisfies SessionPart
}
