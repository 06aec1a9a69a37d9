import type { SessionCore } from '../core.ts'
import { emitOwnTalkingIfChanged } from '../lamps/own-talking.ts'
import { createSessionModel, type SessionModel } from '../model/model.ts'

/** What outlives a connection: the user's choices for the tab, and what connects it again. */
const SURVIVORS = [
  'state',
  'client',
  'nativeVoice',
  'connectGeneration',
  'connectedAddress',
  'lastConnectParams',
  'away',
  'awayMessage',
] as const satisfies (keyof SessionModel)[]

/** Forgets everything that the server has told, and what was kept of the connection. */
export function clearRemoteState(session: SessionCore): void {
  const { model, broadcast } = session
  // Timers first: none may wake up in an empty model.
  model.connection.abort()
  const survivors = Object.fromEntries(SURVIVORS.map((field) => [field, model[field]]))
  Object.assign(model, createSessionModel(), survivors)
  emitOwnTalkingIfChanged(session)
  broadcast('connection.treeChanged', model.tree)
}
