import { AsyncLocalStorage } from 'node:async_hooks'
import type { RegistryCore, Tab } from './core.ts'
import type { PinOperations } from './operations.ts'

/** The tab of the running request. It follows every promise and timer that the request sets off. */
const pinnedTab = new AsyncLocalStorage<string>()

/** For what outlives the request that causes it. */
export function withoutPin<Result>(work: () => Result): Result {
  return pinnedTab.run('', work)
}

/** Which tab a call acts on. */
export function createPins({ tabs, service }: RegistryCore): PinOperations {
  const pins = new Map<number, string>()

  function findTab(target: string): Tab {
    const tab = tabs.get(target)
    if (tab) return tab
    const [named, ...others] = tabs.values().filter((each) => isCalled(each, target))
    if (!named) throw new Error(`Verbindung nicht gefunden: ${target}`)
    if (others.length > 0) throw new Error(`Mehrere Verbindungen für „${target}“ — connectionId angeben`)
    return named
  }

  return {
    pinRenderer(windowId, connectionId) {
      if (connectionId.trim()) pins.set(windowId, connectionId)
      else pins.delete(windowId)
    },
    unpinRenderer: (windowId) => void pins.delete(windowId),
    rendererPin: (windowId) => pins.get(windowId),
    runWithPinnedConnection: (connectionId, work) =>
      connectionId ? pinnedTab.run(connectionId, work) : work(),
    currentInvokeConnectionId: () => pinnedTab.getStore() || null,

    active() {
      const session = service.tryActive()
      if (session) return session
      throw new Error(
        service.currentInvokeConnectionId()
          ? 'Die Verbindung dieses Fensters ist nicht mehr verfügbar'
          : 'Nicht mit einem Server verbunden',
      )
    },
    tryActive() {
      const pinned = service.currentInvokeConnectionId()
      const tab = pinned ? tabs.get(pinned) : tabs.active
      return tab?.session ?? null
    },
    trySession: (connectionId) =>
      connectionId ? (tabs.get(connectionId)?.session ?? null) : service.tryActive(),
    pluginSession: (target) => (target.trim() ? findTab(target.trim()).session : service.active()),
  }
}

function isCalled({ session }: Tab, name: string): boolean {
  const info = session.getServerInfo()
  return !!info && [info.address.trim(), info.serverNickname?.trim() || info.name.trim()].includes(name)
}
