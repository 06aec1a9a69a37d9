import type { Resettable, SessionCore, SessionPart } from '../core.ts'
import { createSessionModel, type SessionModel } from '../model.ts'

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

/** Forgets everything that the server has told, in every part of the session. */
export function createReset({ model, broadcast, service }: SessionCore, parts: Resettable[]) {
  return {
    clearRemoteState() {
      // Timers first: none may wake up in an empty model.
      for (const part of parts) part.reset?.()
      model.connection.abort()
      const survivors = Object.fromEntries(SURVIVORS.map((field) => [field, model[field]]))
      Object.assign(model, createSessionModel(), survivors)
      service.emitOwnTalkingIfChanged()
      broadcast('connection.treeChanged', model.tree)
    },
  } satisfies SessionPart
}
