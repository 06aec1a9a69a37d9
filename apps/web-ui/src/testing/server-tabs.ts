import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import type { ConnectionList, ConnectionState } from '@brondal/shared/connect/records.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { operationOf } from '@brondal/shared/messages/index.ts'
import { connectBridge } from './bridge.ts'

export type TestServer = { address: string; name: string; tree: TreeNode[]; messages?: ChatMessage[] }
type Tab = { id: string; state: ConnectionState; server: TestServer }

/** `connectionId` is the server tab that the page has named. */
export type TestAnswers = Record<string, (payload: never, connectionId?: string) => unknown>

/**
 * A main process with server tabs, in memory. It answers and tells events in the order of the real one, and for the tab
 * that the page names, whichever is active. `answers` go before its own, and `holdBack` lets the next answers to a
 * request come late.
 */
export function connectServerTabs(servers: TestServer[], answers: TestAnswers = {}) {
  const tabs: Tab[] = []
  let activeId: string | null = null
  const heldBack = new Map<string, Promise<void>>()
  const find = (connectionId: string | null | undefined) => tabs.find(({ id }) => id === connectionId)

  const list = (): ConnectionList => ({
    activeConnectionId: activeId,
    connections: tabs.map(({ id, state, server: { name, address } }) => ({
      id,
      state,
      label: name,
      address,
    })),
  })

  function show(tab: Tab | undefined) {
    activeId = tab?.id ?? null
    bridge.emit('connection.tabsChanged', list())
    if (tab) tell(tab)
  }

  function tell(tab: Tab) {
    const { id: connectionId, state } = tab
    bridge.emit('connection.stateChanged', { connectionId, state })
    bridge.emit('connection.treeChanged', { connectionId, tree: treeOf(tab) })
    bridge.emit('connection.serverInfoChanged', { connectionId, serverInfo: infoOf(tab) })
  }

  const forTab: Record<string, (payload: never, tab: Tab) => unknown> = {
    'connection.getState': (_, { state }) => state,
    'connection.getTree': (_, tab) => treeOf(tab),
    'connection.getServerInfo': (_, tab) => infoOf(tab),
    'connection.getChannelInfo': () => null,
    'connection.getUserInfo': () => null,
    'chat.getMessages': (channelId: string, { server: { messages = [] } }) =>
      messages.filter((message) => message.channelId === channelId),
  }

  const forTabs: TestAnswers = {
    'connection.listTabs': list,
    'connection.chooseTab': ({ connectionId }: { connectionId: string }) => {
      show(find(connectionId))
      return list()
    },
    'connection.connect': async ({ address, newTab }: { address: string; newTab?: boolean }, shownId) => {
      const server = servers.find((known) => known.address === address)
      const reused = newTab ? undefined : find(shownId ?? activeId)
      const tab = reused ?? {
        id: `tab-${tabs.length + 1}`,
        state: 'connecting',
        server: server ?? servers[0]!,
      }
      if (!reused) tabs.push(tab)
      tab.state = 'connecting'
      show(tab)
      await Promise.resolve()
      if (!server) {
        tab.state = 'error'
        if (!reused) tabs.splice(tabs.indexOf(tab), 1)
        show(reused ?? tabs.at(-1))
        throw new Error('Server nicht gefunden')
      }
      Object.assign(tab, { state: 'connected', server })
      tell(tab)
      return 'connected'
    },
    'connection.disconnect': ({ connectionId }: { connectionId?: string } = {}, shownId) => {
      const closed = find(connectionId ?? shownId ?? activeId)
      if (closed) tabs.splice(tabs.indexOf(closed), 1)
      show(find(activeId) ?? tabs.at(-1))
      return 'disconnected'
    },
    'connection.disconnectAll': () => {
      tabs.length = 0
      show(undefined)
      return 'disconnected'
    },
  }

  function answer(name: string, payload: unknown, connectionId?: string): unknown {
    const tab = find(connectionId)
    const operation = operationOf(name)
    if (!tab && operation?.kind === 'request' && operation.tab === 'needed') {
      if ('withoutTab' in operation) return operation.withoutTab
      throw new Error(`No server for ${name}`)
    }
    const given = answers[name] ?? forTabs[name]
    return given ? given(payload as never, connectionId) : forTab[name]?.(payload as never, tab!)
  }

  const bridge = connectBridge(async (name, payload, connectionId) => {
    // What people did until now counts, however late they hear of it.
    const reply = answer(name, payload, connectionId)
    await heldBack.get(name)
    return reply
  })

  return {
    ...bridge,
    /** The answers to this request wait until the returned function is called. */
    holdBack(name: string): () => void {
      const { promise, resolve } = Promise.withResolvers<void>()
      heldBack.set(name, promise)
      return () => {
        heldBack.delete(name)
        resolve()
      }
    },
    /** The connection of a tab breaks, or comes back. */
    setState(connectionId: string, state: ConnectionState) {
      const tab = find(connectionId)!
      tab.state = state
      tell(tab)
    },
  }
}

const treeOf = ({ state, server }: Tab) => (state === 'connected' ? structuredClone(server.tree) : [])

function infoOf({ state, server: { name, address } }: Tab): ServerInfo | null {
  if (state !== 'connected') return null
  return {
    ...{
      name,
      address,
      uniqueId: `uid-of-${name}`,
      version: '3',
      license: '',
      licenseId: 0,
      onlineSince: '',
    },
    currentClients: 1,
    maxClients: 32,
    channelCount: 1,
    bannerMode: 2,
    bannerInterval: 0,
  }
}
