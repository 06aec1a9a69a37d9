import { createSessionModel, type SessionModel } from '../model.ts'
import type { ResetOperations } from '../operations.ts'
import type { Resettable, Session } from '../session.ts'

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

/** Forgets everything that the server has told, in every subject of the session. */
export function createReset({ model, broadcast, service }: Session, subjects: Resettable[]): ResetOperations {
  return {
    clearRemoteState() {
      // Timers first: none may wake up in an empty model.
      for (const subject of subjects) subject.reset?.()
      model.connection.abort()
      const survivors = Object.fromEntries(SURVIVORS.map((field) => [field, model[field]]))
      Object.assign(model, createSessionModel(), survivors)
      service.emitOwnTalkingIfChanged()
      broadcast('connection.treeChanged', model.tree)
    },
  }
}
