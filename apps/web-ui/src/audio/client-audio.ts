import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { clientIdOf, treeClientUniqueId, walkTreeClients } from '../channel-tree/walk.ts'
import { readSetting, removeSetting, writeSetting } from '../settings/settings.ts'
import { type ClientAudioSettings, isDefault } from './client-volume.ts'

const KEY_START = 'brondal.settings.clientAudio.'

/** The clients of the shown server by their client ids. Who has no entry sounds as they come. */
export type ClientAudio = Record<string, ClientAudioSettings & { uid?: string }>

/** Client ids are given anew at every visit. What people chose for somebody stays with the unique id. */
export const loadClientAudioMap = (
  serverUniqueId: string | undefined,
): Readonly<Record<string, ClientAudioSettings>> => readSetting(settingFor(serverUniqueId))

export function getPersistedClientAudio(
  serverUniqueId: string | undefined,
  uniqueId: string,
): ClientAudioSettings | undefined {
  return uniqueId ? loadClientAudioMap(serverUniqueId)[uniqueId] : undefined
}

export function saveClientAudioForUid(
  serverUniqueId: string | undefined,
  uniqueId: string,
  settings: ClientAudioSettings,
): void {
  const uid = uniqueId.trim()
  if (!uid) return
  const { [uid]: _, ...others } = loadClientAudioMap(serverUniqueId)
  const { muted, volume, latencyMs } = settings
  const clients = isDefault(settings) ? others : { ...others, [uid]: { muted, volume, latencyMs } }
  if (Object.keys(clients).length > 0) writeSetting(settingFor(serverUniqueId), clients)
  else removeSetting(settingFor(serverUniqueId))
}

/** Calls the handler when another window has changed how somebody sounds. */
export function onClientAudioStored(handler: () => void): void {
  window.addEventListener('storage', ({ key }) => key?.startsWith(KEY_START) && handler())
}

/** The settings of everybody in the tree. It is the very same record when nothing changed, so no view wakes up. */
export function hydrateClientAudioFromTree(
  tree: TreeNode[],
  serverUniqueId: string | undefined,
  current: ClientAudio,
): ClientAudio {
  let stored: Record<string, ClientAudioSettings> | undefined
  const clients: ClientAudio = {}
  walkTreeClients(tree, (node) => {
    const clientId = clientIdOf(node)
    if (clientId === null) return
    const uid = treeClientUniqueId(node)
    const entry = current[clientId]
    // An entry of somebody else is left over from a client who had this id before.
    if (entry && (!entry.uid || !uid || entry.uid === uid)) {
      clients[clientId] = uid && !entry.uid ? { ...entry, uid } : entry
      return
    }
    stored ??= loadClientAudioMap(serverUniqueId)
    const known = uid ? stored[uid] : undefined
    if (uid && known) clients[clientId] = { ...known, uid }
  })
  const ids = Object.keys(clients)
  const isSame = ids.length === Object.keys(current).length && ids.every((id) => clients[id] === current[id])
  return isSame ? current : clients
}

const settingFor = (serverUniqueId: string | undefined) =>
  `${KEY_START}${serverUniqueId?.trim() || 'global'}` as const
