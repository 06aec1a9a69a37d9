import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findPerson } from '../store/walk-tree.ts'

/** Of the person whom a dialog is about, who may have left or come back meanwhile. null: they are not here. */
export function currentClientId(person: { clientId?: number; uniqueId?: string }): number | null {
  const found = findPerson(useClientStore.getState().tree, person)
  return found && clientIdOf(found)
}
