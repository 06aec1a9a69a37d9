import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { Session } from './session.ts'

/** Changes the state and tells the pages. */
export function setState(session: Session, state: ConnectionState): void {
  session.model.state = state
  broadcastState(session)
}

/** The tab ends up without a connection, and without the away state that the user chose for it. */
export function setFinalState(session: Session, state: 'disconnected' | 'error'): void {
  Object.assign(session.model, { away: false, awayMessage: '' })
  setState(session, state)
}

export function broadcastState({ model, broadcast }: Session): void {
  broadcast('connection.stateChanged', model.state)
}
