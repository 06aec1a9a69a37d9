import type { MutedClient, StoredClientAudio } from '@brondal/shared/audio/records.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { whisperServerKey } from '@brondal/shared/whisper/server-key.ts'
import { readSetting, removeSetting, writeSetting } from '../settings/settings.ts'
import { storedKeys } from '../storage/stored.ts'
import { type ClientChange, newcomers } from '../store/client-changes.ts'
import { clientIdOf, treeClientUniqueId, walkTreeClients } from '../store/walk-tree.ts'
import { type ClientAudioSettings, DEFAULT_CLIENT_AUDIO, isDefault } from './client-volume.ts'

const KEY_START = 'brondal.settings.clientAudio.'
/** Stands for all servers that have no unique id. */
const UNNAMED_SERVER = 'global'

/** The clients of the shown server by their client ids. Who has no entry sounds as they come. */
export type ClientAudio = Record<string, ClientAudioSettings & { uid?: string }>

/** Client ids are given anew at every visit. What people chose for somebody stays with the unique id. */
const loadClientAudioMap = (
  serverUniqueId: string | undefined,
): Readonly<Record<string, ClientAudioSettings>> => readSetting(settingFor(serverUniqueId))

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

/** Turns somebody off or on, whichever server is shown. */
export function saveClientMuted({ serverUniqueId, uniqueId, muted }: MutedClient): void {
  const settings = loadClientAudioMap(serverUniqueId)[uniqueId] ?? DEFAULT_CLIENT_AUDIO
  saveClientAudioForUid(serverUniqueId, uniqueId, { ...settings, muted })
}

/** Turns somebody on wherever they are off, and answers how they sound there now. */
export function saveClientHeard(uniqueId: string): StoredClientAudio {
  const heard: StoredClientAudio = {}
  for (const server of storedServers()) {
    const before = loadClientAudioMap(server)[uniqueId]
    if (!before?.muted) continue
    const settings = { ...before, muted: false }
    saveClientAudioForUid(server, uniqueId, settings)
    heard[whisperServerKey({ uniqueId: server })] = { [uniqueId]: settings }
  }
  return heard
}

/** What is stored, by the keys of the servers. */
export const loadClientAudioOfAllServers = (): StoredClientAudio =>
  Object.fromEntries(
    storedServers().map((uniqueId) => [whisperServerKey({ uniqueId }), loadClientAudioMap(uniqueId)]),
  )

const storedServers = () =>
  storedKeys()
    .filter((key) => key.startsWith(KEY_START))
    .map((key) => key.slice(KEY_START.length))
    .filter((uniqueId) => uniqueId !== UNNAMED_SERVER)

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

/** The same once some of them have come or left, without a look at all the others. */
export function followClientAudio(
  changes: ClientChange[],
  serverUniqueId: string | undefined,
  current: ClientAudio,
): ClientAudio {
  const left = new Set(changes.flatMap(({ was, is }) => (was && !is ? String(clientIdOf(was)) : [])))
  const staying = Object.entries(current).filter(([clientId]) => !left.has(clientId))
  const settings = hydrateClientAudioFromTree(newcomers(changes), serverUniqueId, {})
  const isSame = staying.length === Object.keys(current).length && Object.keys(settings).length === 0
  return isSame ? current : { ...Object.fromEntries(staying), ...settings }
}

const settingFor = (serverUniqueId: string | undefined) =>
  `${KEY_START}${serverUniqueId?.trim() || UNNAMED_SERVER}` as const
