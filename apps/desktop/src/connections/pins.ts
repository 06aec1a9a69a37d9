import { AsyncLocalStorage } from 'node:async_hooks'
import { Failure } from '../i18n/failure.ts'
import type { RegistryCore, Tab } from './core.ts'
import type { PinOperations } from './operations.ts'

/** The tab that the running work is for. It follows every promise and timer that the work sets off. */
const pinnedTab = new AsyncLocalStorage<string>()

/** For what outlives the request that causes it. */
export function withoutPin<Result>(work: () => Result): Result {
  return pinnedTab.run('', work)
}

/** Which tab a call acts on. */
export function createPins({ tabs, service }: RegistryCore): PinOperations {
  function findTab(target: string): Tab {
    const tab = tabs.get(target)
    if (tab) return tab
    const [named, ...others] = tabs.values().filter((each) => isCalled(each, target))
    if (!named) throw new Failure('connection.notFound', { target })
    if (others.length > 0) throw new Failure('connection.ambiguous', { target })
    return named
  }

  return {
    runWithPinnedConnection: (connectionId, work) =>
      connectionId ? pinnedTab.run(connectionId, work) : work(),
    currentInvokeConnectionId: () => pinnedTab.getStore() || null,

    active() {
      const session = service.tryActive()
      if (session) return session
      throw new Failure(
        service.currentInvokeConnectionId() ? 'connection.tabOfWindowGone' : 'connection.notConnected',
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
  const info = session.model.serverInfo
  return !!info && [info.address.trim(), info.serverNickname?.trim() || info.name.trim()].includes(name)
}
