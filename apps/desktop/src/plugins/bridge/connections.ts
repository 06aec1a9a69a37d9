import type { PluginClient } from '@brondal/plugin-host/plugin-context.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { operationOf } from '@brondal/shared/messages/index.ts'
import type { RequestOperation } from '@brondal/shared/messages/operation.ts'
import { Failure } from '../../i18n/failure.ts'
import { createAllowance } from '../../protocol/allowance.ts'
import { channels } from '../../server/channels/subject.ts'
import { getOwnClientSnapshot } from '../../server/own-client/own-client.ts'
import { ownClient } from '../../server/own-client/subject.ts'
import { type AnyHandler, answer } from '../../session/answer.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import type { AppServices } from '../../session/subject.ts'
import type { ConnectionOperations } from './contract.ts'

/** What a plugin may ask for as a page does. */
const ASKED = { ...channels.requests, ...ownClient.requests }

/**
 * For all plugins together: so much at once, and then so much a second. Servers ban whoever asks for ten times as much, and
 * people have something to ask for themselves.
 */
const hasRoomOn = keptForConnection(() => createAllowance(5, 1))

/** The server tabs as plugins see them, and what the own client does there. */
export function createConnections(application: AppServices) {
  const { connection } = application

  /** The tab in front, unless another is named. */
  const sessionOf = (target?: string): Session | null =>
    isNamed(target) ? connection.pluginSession(String(target)) : connection.tryActive()

  async function ask(name: keyof typeof ASKED, payload: object, target?: string): Promise<void> {
    const asker = { window: null, gone: application.ending, tell() {}, application }
    const session = connection.pluginSession(String(target ?? ''))
    if (!hasRoomOn(session)()) throw new Failure('plugins.asksTooMuch')
    const { connectionId } = session
    const operation = operationOf(name) as RequestOperation
    await answer(operation, ASKED[name] as AnyHandler, { payload, connectionId }, asker)
  }

  return {
    listConnections: async () => connection.listPluginConnections(),
    async getConnectionState(target) {
      const session = sessionOf(target)
      if (!session) return { connected: false, address: '' }
      const { clid, channelId, nickname } = getOwnClientSnapshot(session)
      return {
        connected: session.model.state === 'connected',
        address: session.model.serverInfo?.address ?? '',
        clientId: clid ?? undefined,
        nickname: (channelId && nickname) || undefined,
        channelId: channelId ? `ch-${channelId}` : undefined,
        connectionId: session.connectionId,
      }
    },
    getServerUid: async (target) => sessionOf(target)?.model.serverInfo?.uniqueId?.trim() || undefined,

    moveSelfToChannel(channelId, password, target) {
      const move = { channelId: String(channelId), password: password || undefined }
      return ask('connection.joinChannel', move, target)
    },
    setOwnNickname: (nickname, target) => ask('connection.setOwnNickname', { nickname }, target),

    async findClientByName(name, target) {
      const wanted = plain(String(name))
      const clients = wanted ? flattenClients(sessionOf(target)?.model.tree ?? []) : []
      return (
        clients.find(({ nickname }) => plain(nickname) === wanted) ??
        clients.find(({ nickname }) => plain(nickname).includes(wanted))
      )
    },
  } satisfies ConnectionOperations
}

/** Everybody in a channel tree, from top to bottom. */
export function flattenClients(nodes: readonly TreeNode[]): PluginClient[] {
  return nodes.flatMap(({ type, flags, meta = {}, children = [] }) => {
    const { clid: clientId = 0, uid: uniqueId = '', nickname } = meta
    const isClient = (type === 'user' || type === 'bot') && clientId > 0
    // The tree shows more than the nickname: people are away, and have their groups.
    const client = {
      clientId,
      uniqueId,
      nickname: nickname || String(clientId),
      talking: !!flags?.includes('talking'),
    }
    return [...(isClient ? [client] : []), ...flattenClients(children)]
  })
}

export const isNamed = (target: unknown) => Boolean(String(target ?? '').trim())

const plain = (name: string) => name.trim().toLowerCase()
