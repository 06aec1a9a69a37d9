import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findPerson } from '../store/walk-tree.ts'

type Person = { clientId?: number | null; uniqueId?: string | null }

/** Of the person whom a dialog is about, who may have left or come back meanwhile. null: they are not here. */
export function currentClientId(person: Person, { tree } = useClientStore.getState()): number | null {
  const found = findPerson(tree, person)
  return found && clientIdOf(found)
}

/** For what can only be done with somebody who is here. */
export function clientIdToReach(
  person: Person & { nickname: string },
  state = useClientStore.getState(),
): number {
  const clientId = currentClientId(person, state)
  if (clientId) return clientId
  const why = state.tree.length > 0 ? 'moderation.clientGone' : 'connection.notConnected'
  throw new Error(t(why, { name: person.nickname }))
}
