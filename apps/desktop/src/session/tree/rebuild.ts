import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { parseUnsignedIconId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import type { ClientEntry } from '../model.ts'
import { buildLegacyChannelTree } from './build.ts'
import type { TreeClient } from './client-view.ts'
import { createMemory } from './memory.ts'
import { redrawClients } from './redraw.ts'
import type { TreeScene } from './scene.ts'

const GATHER_MS = 50
const GATHER_LAMPS_MS = 200

/** Draws the session's model as a tree, and sends it to the pages when it looks different. */
export function createTreeRebuild({ model, broadcast, service }: SessionCore) {
  let memory = createMemory()
  let requested: NodeJS.Timeout | undefined
  let lampsRequested: NodeJS.Timeout | undefined
  const changedLamps = new Set<number>()
  let lastTookMs = 0

  function clearChannelTreeBatch(): void {
    clearTimeout(requested)
    clearTimeout(lampsRequested)
    requested = undefined
    lampsRequested = undefined
    changedLamps.clear()
  }

  function currentScene(): TreeScene {
    const { serverInfo, connectedAddress, serverProperties, clientVisualState } = model
    const ownClientId = service.ownClientId()
    return {
      serverName: serverInfo?.name || connectedAddress,
      serverUniqueId: serverProperties.virtualserver_unique_identifier ?? '',
      serverIconId: parseUnsignedIconId(serverProperties.virtualserver_icon_id),
      channels: model.channelMap,
      serverGroups: model.serverGroups,
      channelGroups: model.channelGroups,
      ownClientId,
      ownChannelId: model.ownChannelId,
      isDeafened: !!clientVisualState.get(ownClientId)?.outputMuted,
    }
  }

  function toTreeClients(clients: Iterable<ClientEntry>): TreeClient[] {
    const { clientVisualState, clientProperties, clientRecordingState } = model
    return [...clients]
      .filter(({ id, type }) => service.shouldShowClient(id, type))
      .map((client) => ({
        client,
        visual: clientVisualState.get(client.id),
        properties: clientProperties.get(client.id),
        recording: clientRecordingState.get(client.id),
      }))
  }

  function show(tree: TreeNode[]): void {
    if (tree[0] === model.tree[0]) return
    model.tree = tree
    broadcast('connection.treeChanged', tree)
  }

  function redrawLamps(): void {
    lampsRequested = undefined
    // A rebuild that is due draws them as well.
    if (requested) return
    const clients = [...changedLamps].flatMap((id) => model.clientMap.get(id) ?? [])
    changedLamps.clear()
    show(redrawClients(currentScene(), toTreeClients(clients), memory))
  }

  return {
    rebuildTree() {
      clearChannelTreeBatch()
      const startedAt = performance.now()
      show(buildLegacyChannelTree(currentScene(), toTreeClients(model.clientMap.values()), memory))
      lastTookMs = performance.now() - startedAt
    },

    requestTreeRebuild() {
      // The end of the first channel list draws everything at once.
      if (!model.channelsInitialized) return
      // However large a server is, its tree takes no more than a tenth of the time.
      requested ??= setTimeout(service.rebuildTree, Math.max(GATHER_MS, 9 * lastTookMs))
    },
    scheduleTalkingTreeRebuild(clientId) {
      changedLamps.add(clientId)
      lampsRequested ??= setTimeout(redrawLamps, GATHER_LAMPS_MS)
    },
    clearChannelTreeBatch,

    reset() {
      clearChannelTreeBatch()
      memory = createMemory()
    },
  } satisfies SessionPart
}
