import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findClient, treeClientUniqueId } from '../store/walk-tree.ts'

/** Whether a client id still belongs to the person whom the dialog is about: servers give it to the next one. */
export function isStillThere(
  { clientId, uniqueId }: { clientId: number; uniqueId?: string },
  { tree } = useClientStore.getState(),
): boolean {
  const node = findClient(tree, (client) => clientIdOf(client) === clientId)
  return node !== null && (!uniqueId || treeClientUniqueId(node) === uniqueId)
}
