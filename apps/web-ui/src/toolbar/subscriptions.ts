import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { Subject } from '../store/subject.ts'

type SubscriptionStore = {
  /** The server tabs in which people see only who is in their own channel, and in those that they have chosen. */
  unsubscribedTabs: readonly string[]
  toggleSubscribeAll(): Promise<void>
}

/** Servers tell who comes and goes in the channels that people subscribe to. Each connection begins with all of them. */
export const subscriptions: Subject<SubscriptionStore> = {
  store: (set, get) => ({
    unsubscribedTabs: [],

    async toggleSubscribeAll() {
      const tab = get().shownTab()
      const { connectionId } = tab
      if (!connectionId) return
      const subscribe = get().unsubscribedTabs.includes(connectionId)
      try {
        await tab.ask('connection.subscribeAllChannels', { subscribe })
      } catch (error) {
        return get().pushLocalEvent(errorText(error), 'error', tab)
      }
      set((state) => {
        const others = without(state, connectionId)
        return { unsubscribedTabs: subscribe ? others : [...others, connectionId] }
      })
    },
  }),

  eventsOfAllTabs: (set) => ({
    'connection.stateChanged': ({ connectionId, state }) => {
      if (state !== 'connected') set((store) => ({ unsubscribedTabs: without(store, connectionId) }))
    },
  }),
}

const without = ({ unsubscribedTabs }: Pick<SubscriptionStore, 'unsubscribedTabs'>, connectionId: string) =>
  unsubscribedTabs.filter((id) => id !== connectionId)
