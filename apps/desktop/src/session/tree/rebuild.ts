import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { parseUnsignedIconId } from '../../protocol/values.ts'
import { ownClientId } from '../clients/own-client.ts'
import { shouldShowClient } from '../clients/types.ts'
import { keptForConnection } from '../kept.ts'
import type { ClientEntry, SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { buildLegacyChannelTree } from './build.ts'
import type { TreeClient } from './client-view.ts'
import { createMemory } from './memory.ts'
import { redrawClients } from './redraw.ts'
import type { TreeScene } from './scene.ts'

const GATHER_MS = 50
const GATHER_LAMPS_MS = 200

type Drawing = {
  memory: ReturnType<typeof createMemory>
  requested?: NodeJS.Timeout
  lampsRequested?: NodeJS.Timeout
  changedLamps: Set<number>
  lastTookMs: number
}

/** The tree as it was drawn last, and what is to be drawn next. */
const drawingOf = keptForConnection((_, signal) => {
  const drawing: Drawing = { memory: createMemory(), changedLamps: new Set(), lastTookMs: 0 }
  signal.addEventListener('abort', () => dropRequests(drawing))
  return drawing
})

/** Draws the session's model as a tree, and sends it to the pages when it looks different. */
export function rebuildTree(session: Session): void {
  const { model } = session
  const drawing = drawingOf(session)
  dropRequests(drawing)
  const startedAt = performance.now()
  const clients = toTreeClients(model, model.clientMap.values())
  show(session, buildLegacyChannelTree(currentScene(model), clients, drawing.memory))
  drawing.lastTookMs = performance.now() - startedAt
}

/** Gathers what changes within a moment. */
export function requestTreeRebuild(session: Session): void {
  // The end of the first channel list draws everything at once.
  if (!session.model.channelsInitialized) return
  const drawing = drawingOf(session)
  // However large a server is, its tree takes no more than a tenth of the time.
  drawing.requested ??= setTimeout(() => rebuildTree(session), Math.max(GATHER_MS, 9 * drawing.lastTookMs))
}

/** The same for lamps, which change more often and may wait longer. */
export function scheduleTalkingTreeRebuild(session: Session, clientId: number): void {
  const drawing = drawingOf(session)
  drawing.changedLamps.add(clientId)
  drawing.lampsRequested ??= setTimeout(() => redrawLamps(session, drawing), GATHER_LAMPS_MS)
}

function redrawLamps(session: Session, drawing: Drawing): void {
  const { model } = session
  drawing.lampsRequested = undefined
  // A rebuild that is due draws them as well.
  if (drawing.requested) return
  const clients = [...drawing.changedLamps].flatMap((id) => model.clientMap.get(id) ?? [])
  drawing.changedLamps.clear()
  show(session, redrawClients(currentScene(model), toTreeClients(model, clients), drawing.memory))
}

/** Drops what was asked for and has not been drawn. */
function dropRequests(drawing: Drawing): void {
  clearTimeout(drawing.requested)
  clearTimeout(drawing.lampsRequested)
  drawing.requested = undefined
  drawing.lampsRequested = undefined
  drawing.changedLamps.clear()
}

function show({ model, broadcast }: Session, tree: TreeNode[]): void {
  if (tree[0] === model.tree[0]) return
  model.tree = tree
  broadcast('connection.treeChanged', tree)
}

function currentScene(model: SessionModel): TreeScene {
  const { serverInfo, connectedAddress, serverProperties, clientVisualState } = model
  const ownId = ownClientId(model)
  return {
    serverName: serverInfo?.name || connectedAddress,
    serverUniqueId: serverProperties.virtualserver_unique_identifier ?? '',
    serverIconId: parseUnsignedIconId(serverProperties.virtualserver_icon_id),
    channels: model.channelMap,
    serverGroups: model.serverGroups,
    channelGroups: model.channelGroups,
    ownClientId: ownId,
    ownChannelId: model.ownChannelId,
    isDeafened: !!clientVisualState.get(ownId)?.outputMuted,
  }
}

function toTreeClients(model: SessionModel, clients: Iterable<ClientEntry>): TreeClient[] {
  const { clientVisualState, clientProperties, clientRecordingState } = model
  return [...clients]
    .filter(({ id, type }) => shouldShowClient(model, id, type))
    .map((client) => ({
      client,
      visual: clientVisualState.get(client.id),
      properties: clientProperties.get(client.id),
      recording: clientRecordingState.get(client.id),
    }))
}
