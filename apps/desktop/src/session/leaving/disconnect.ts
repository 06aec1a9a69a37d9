import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { SessionCore } from '../core.ts'
import { pushFailure } from '../event-log/log.ts'
import { emitGenericDisconnectSoundIfNeeded } from '../sounds/emit.ts'
import { setFinalState } from '../state.ts'
import { waitAtMost } from '../time-limit.ts'
import { stopAutoReconnect } from './reconnect.ts'
import { clearRemoteState } from './reset.ts'
import { cancelConnect } from './running-connect.ts'

const DISCONNECT_WAIT_MS = 2_000

/** People leave the server. */
export async function disconnect(session: SessionCore, reason?: string): Promise<ConnectionState> {
  const { model } = session
  const { client, state } = model
  stopAutoReconnect(session)
  cancelConnect(session)
  const generation = model.connectGeneration
  model.client = null
  model.state = 'disconnected'
  if (client) {
    await waitAtMost(DISCONNECT_WAIT_MS, client.disconnect(reason)).catch((error) =>
      pushFailure(session, 'connection.disconnectFailed', error, 'warn'),
    )
  }
  // A new connect may have begun meanwhile: the session is no longer ours to clear.
  if (model.connectGeneration !== generation) return model.state
  if (state === 'connected') emitGenericDisconnectSoundIfNeeded(session)
  setFinalState(session, 'disconnected')
  clearRemoteState(session)
  return model.state
}
