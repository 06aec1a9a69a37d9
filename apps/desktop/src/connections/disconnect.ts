import { VoipConnectAbortedError } from '../session/joining/connect-errors.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { DisconnectOperations } from './operations.ts'

export function createDisconnect({ tabs, broadcast, service }: RegistryCore): DisconnectOperations {
  const quitMessage = () => service.getQuitMessage().trim()

  function announceNoTabs(lastId: string) {
    tabs.active = null
    broadcast('connection.stateChanged', { connectionId: lastId, state: 'disconnected' })
    broadcast('connection.treeChanged', { connectionId: lastId, tree: [] })
    broadcast('connection.serverInfoChanged', { connectionId: lastId, serverInfo: null })
    service.onTreeChanged.tell([])
    service.syncActiveOwnTalking()
    service.emitConnectionsChanged()
  }

  /** People give up another server before they have left this one. */
  function stay({ staying, session }: Tab) {
    staying?.abort(new VoipConnectAbortedError())
    session.service.broadcastState()
  }

  async function leave(tab: Tab) {
    tab.closing.abort()
    const leaving = tab.session.service.disconnect(quitMessage()).catch(() => {})
    // Whoever has said goodbye is not heard there any more.
    service.onAudioStateChanged.tell()
    // The tab stays until the server has been told, or has not listened for too long.
    await leaving
    service.removeTab(tab)
  }

  return {
    async disconnect({ connectionId } = {}) {
      const tab = connectionId === undefined ? tabs.active : tabs.get(connectionId)
      if (tab?.staying) stay(tab)
      else if (tab) await leave(tab)
      return service.tryActive()?.model.state ?? 'disconnected'
    },
    removeTab(tab) {
      if (!tabs.delete(tab.id)) return
      service.onConnectionRemoved.tell(tab.id)
      const last = [...tabs.values()].at(-1)
      if (!last) announceNoTabs(tab.id)
      else if (tabs.active === tab) service.activateTab(last)
      else service.emitConnectionsChanged()
      service.closeAudio(tab)
    },

    async disconnectAll() {
      await Promise.all(tabs.values().map(leave))
      return 'disconnected'
    },
    async shutdown() {
      const closing = [...tabs.values()]
      tabs.clear()
      tabs.active = null
      for (const tab of closing) tab.closing.abort()
      // Whoever quits waits for a few seconds at most: no server may use up the time of the others.
      const leaving = closing.map(({ session }) => session.service.disconnect(quitMessage()))
      await Promise.allSettled(leaving)
    },
  }
}
