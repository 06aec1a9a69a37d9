import { clientIdOf, findClient, treeClientUniqueId } from '../channel-tree/walk.ts'
import { useClientStore } from '../store/client-store.ts'

/** Whether a client id still belongs to the person whom the dialog is about: servers give it to the next one. */
export function isStillThere({ clientId, uniqueId }: { clientId: number; uniqueId?: string }): boolean {
  const node = findClient(useClientStore.getState().tree, (client) => clientIdOf(client) === clientId)
  return node !== null && (!uniqueId || treeClientUniqueId(node) === uniqueId)
}
