import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findPerson } from '../store/walk-tree.ts'

/** Of the person whom a dialog is about, who may have left or come back meanwhile. null: they are not here. */
export function currentClientId(person: { clientId?: number; uniqueId?: string }): number | null {
  const found = findPerson(useClientStore.getState().tree, person)
  return found && clientIdOf(found)
}

/** For what can only be done with somebody who is here. */
export function clientIdToReach(person: { clientId: number; uniqueId?: string; nickname: string }): number {
  const clientId = currentClientId(person)
  if (clientId) return clientId
  const { tree } = useClientStore.getState()
  const why = tree.length > 0 ? 'moderation.clientGone' : 'connection.notConnected'
  throw new Error(t(why, { name: person.nickname }))
}
