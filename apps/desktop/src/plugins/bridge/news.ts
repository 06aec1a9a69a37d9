import { isDeepStrictEqual } from 'node:util'
import type { PluginEvents, PluginNews } from '@brondal/plugin-host/plugin-context.ts'
import type { ServerTabs } from '../../session/server-tabs.ts'
import { flattenClients } from './connections.ts'

/** Tells plugins what happens in the tab in front, as soon as people see it themselves. */
export function createNews(connection: ServerTabs): PluginEvents {
  const followers = new Set<() => void>()
  const lookAgain = () => {
    for (const look of followers) look()
  }
  connection.onTreeChanged(lookAgain)
  connection.onAudioStateChanged(lookAgain)
  connection.onActiveConnectionChanged(lookAgain)

  /** Whoever comes later learns at once how things are. */
  function follow(look: () => void): () => void {
    followers.add(look)
    setImmediate(() => followers.has(look) && look())
    return () => void followers.delete(look)
  }

  const greeted = new Set<(event: PluginNews['onConnectionChange']) => void>()
  connection.onSessionConnected(() => {
    for (const tell of greeted) tell({ connected: true })
  })

  return {
    onTalkState(tell) {
      let lastConnection: AbortController | undefined
      let talking = new Set<number>()
      return follow(() => {
        const { connection: current, tree = [] } = connection.tryActive()?.model ?? {}
        // On another connection, the same numbers are other people.
        if (current !== lastConnection) talking = new Set()
        lastConnection = current
        const clients = flattenClients(tree)
        const changed = clients.filter((client) => client.talking !== talking.has(client.clientId))
        talking = new Set(clients.flatMap((client) => (client.talking ? client.clientId : [])))
        for (const { nickname, ...client } of changed) tell({ ...client, name: nickname })
      })
    },
    onMuteState(tell) {
      let last: PluginNews['onMuteState'] | undefined
      return follow(() => {
        const { inputMuted, outputMuted } = connection.getActiveAudioState()
        const next = { microphoneMuted: inputMuted, soundMuted: outputMuted }
        if (isDeepStrictEqual(next, last)) return
        last = next
        tell(next)
      })
    },
    onConnectionChange(tell) {
      let wasConnected: boolean | undefined
      greeted.add(tell)
      const leave = follow(() => {
        const isConnected = connection.tryActive()?.model.state === 'connected'
        if (isConnected === wasConnected) return
        wasConnected = isConnected
        if (!isConnected) tell({ connected: false })
      })
      return () => {
        greeted.delete(tell)
        leave()
      }
    },
  }
}
