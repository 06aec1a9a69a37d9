import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { hydrateClientAudioFromTree } from '../audio/client-audio.ts'
import {
  clientIdOf,
  hasSameClients,
  isOwnClient,
  treeClientNickname,
  treeClientUniqueId,
  walkTreeClients,
} from '../channel-tree/walk.ts'
import type { CreateEventHandlers, GetClientState, Subject } from '../store/subject.ts'
import { loadContacts, touchContactsFromTree } from './contacts.ts'

/** Whoever comes or goes may have a volume of their own, or be a contact. */
export const contacts: Subject<object> = { events: meetClients }

function meetClients(...[set, get]: Parameters<CreateEventHandlers>) {
  /** Whom we have looked at already, and on which server. */
  let met: { tree: TreeNode[]; serverId?: string } = { tree: [] }

  function meet() {
    const { tree, serverInfo } = get()
    const isKnown = serverInfo?.uniqueId === met.serverId && hasSameClients(met.tree, tree)
    met = { tree, serverId: serverInfo?.uniqueId }
    // What people chose for somebody is kept for each server. It tells who it is a moment after its tree.
    if (isKnown || !serverInfo) return
    set(({ clientAudio }) => ({
      clientAudio: hydrateClientAudioFromTree(tree, serverInfo.uniqueId, clientAudio),
    }))
    noteContacts(get, serverInfo.name)
  }

  return { 'connection.treeChanged': meet, 'connection.serverInfoChanged': meet }
}

function noteContacts(get: GetClientState, serverName: string) {
  const contacts = new Map(loadContacts().map((contact) => [contact.uniqueId, contact]))
  if (contacts.size === 0) return
  const seen: { uniqueId: string; nickname: string }[] = []
  walkTreeClients(get().tree, (node) => {
    const uniqueId = treeClientUniqueId(node)
    if (!uniqueId || isOwnClient(node)) return
    seen.push({ uniqueId, nickname: treeClientNickname(node) })
    const clientId = clientIdOf(node)
    if (clientId && contacts.get(uniqueId)?.ignore.mute && !get().clientAudio[clientId]?.muted)
      get().setClientLocalAudio(clientId, { muted: true }, uniqueId)
  })
  touchContactsFromTree(seen, serverName)
}
