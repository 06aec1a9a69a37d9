import { describeTreeChange, type HeldTrees } from '@brondal/shared/channel-tree/tree-event.ts'
import type { EventChannel, EventPayload, RequestChannel } from '@brondal/shared/messages/index.ts'
import { afterEach, vi } from 'vitest'

type Listener = (payload: never) => void

afterEach(() => {
  window.brondal = undefined
})

/**
 * A main process for the test at hand: `invoke` is a mock that answers each request with `answer`, `emit` sends an
 * event to the page.
 */
export function connectBridge(
  answer: (name: string, payload: unknown, connectionId?: string) => unknown = () => undefined,
) {
  const listeners = new Map<string, Set<Listener>>()
  const invoke = vi.fn(async (name: string, payload?: unknown, connectionId?: string) =>
    answer(name, payload, connectionId),
  )
  const served: RequestChannel[] = []
  const heldTrees: HeldTrees = new Map()
  window.brondal = {
    invoke,
    send: vi.fn((name) => name === 'bridge.followTrees' && heldTrees.clear()),
    on(name, listener) {
      const group = listeners.get(name) ?? new Set()
      listeners.set(name, group.add(listener))
      return () => group.delete(listener)
    },
    getPathForFile: (file) => file.name,
    language: 'de',
    pictureKey: 'key',
    served,
  }
  function emit<Channel extends EventChannel>(name: Channel, payload: EventPayload<Channel>) {
    const message = asSent(name, payload)
    for (const listener of listeners.get(name) ?? []) listener(message as never)
  }
  function asSent(name: EventChannel, payload: unknown) {
    if (name !== 'connection.treeChanged') return payload
    const { connectionId, tree } = payload as EventPayload<'connection.treeChanged'>
    return describeTreeChange(heldTrees, connectionId, tree)
  }
  return { invoke, emit, served }
}
