import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import type { StoreApi } from 'zustand'
import type { ClientStore } from './all-subjects.ts'
import { type ClientChange, clientChanges } from './client-changes.ts'

const NOBODY: TreeNode[] = []

/** Tells what became of the people on the shown server, once it is known which one that is. */
export function followClients(
  store: Pick<StoreApi<ClientStore>, 'subscribe'>,
  tell: (changes: ClientChange[]) => void,
): void {
  let met = { server: '', tree: NOBODY }
  store.subscribe(({ activeConnectionId, serverInfo, tree: shown }) => {
    const serverKey = whisperServerKey(serverInfo)
    const server = serverKey && `${activeConnectionId} ${serverKey}`
    const tree = server ? shown : NOBODY
    if (server === met.server && tree === met.tree) return
    const { server: serverBefore, tree: before } = met
    met = { server, tree }
    const changes =
      server === serverBefore
        ? clientChanges(before, tree)
        : [...clientChanges(before, NOBODY), ...clientChanges(NOBODY, tree)]
    if (changes.length > 0) tell(changes)
  })
}
