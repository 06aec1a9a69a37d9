import type { EventChannel } from '@brondal/shared/messages/index.ts'
import { brondalOn, getBrondalApi } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { handleInOrder } from './event-gate.ts'
import type {
  CreateEventHandlers,
  EventHandlers,
  GetClientState,
  SetClientState,
  Subject,
} from './subject.ts'

export type BootstrapStore = {
  /** Fills the window's store, and lets it follow the main process from then on. */
  bootstrap(): Promise<void>
}

type AnyHandler = (payload: unknown) => void

export function createBootstrap(
  set: SetClientState,
  get: GetClientState,
  subjects: Subject<object, never>[],
  /** What hears of everything first. */
  first: CreateEventHandlers[],
): BootstrapStore {
  let isFollowing = false

  /** Every window hears of every tab, but shows one. */
  function isOfOtherTab(payload: unknown): boolean {
    const { connectionId } = Object(payload)
    const { activeConnectionId } = get()
    return Boolean(connectionId && activeConnectionId) && connectionId !== activeConnectionId
  }

  function follow() {
    const listeners = new Map<EventChannel, AnyHandler[]>()
    function add(handlers: EventHandlers | undefined, isHeard = (_payload: unknown) => true) {
      for (const [event, handle] of Object.entries(handlers ?? {}) as [EventChannel, AnyHandler][]) {
        function listen(payload: unknown) {
          try {
            if (isHeard(payload)) handle(payload)
          } catch (error) {
            // A subject that fails silences no other.
            console.error(error)
          }
        }
        listeners.set(event, [...(listeners.get(event) ?? []), listen])
      }
    }

    const isShown = (payload: unknown) => !isOfOtherTab(payload)
    for (const create of first) add(create(set, get), isShown)
    for (const { events, eventsOfAllTabs } of subjects) {
      add(events?.(set, get), isShown)
      // The other windows have neither chats nor notices, and people are to be told once.
      if (isMainWindow()) add(eventsOfAllTabs?.(set, get))
    }
    for (const [event, handlers] of listeners)
      brondalOn(event, (payload) =>
        handleInOrder(event, () => {
          for (const handle of handlers) handle(payload)
        }),
      )
  }

  return {
    async bootstrap() {
      getBrondalApi()
      const isFirst = !isFollowing
      isFollowing = true
      // Whatever changes during the reads comes as an event, and is applied after them.
      if (isFirst) follow()
      const allRead = Promise.withResolvers<void>()
      const starts = isFirst ? subjects.map(({ started }) => started?.(set, get, allRead.promise)) : []
      await Promise.all([...starts, get().reloadActiveConnectionUi()])
      allRead.resolve()
    },
  }
}
