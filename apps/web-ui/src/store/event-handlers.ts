import type { EventChannel, EventPayload } from '@brondal/shared/messages/index.ts'
import type { GetClientState } from './state.ts'

/** What the store does when the main process tells something. */
export type EventHandlers = { [Channel in EventChannel]?: (payload: EventPayload<Channel>) => void }

/** Every window hears of every tab, but shows one. */
export function isOfOtherTab(get: GetClientState, { connectionId }: { connectionId?: string }): boolean {
  const { activeConnectionId } = get()
  return Boolean(connectionId && activeConnectionId) && connectionId !== activeConnectionId
}
