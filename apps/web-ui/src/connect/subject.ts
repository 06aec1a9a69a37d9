import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { normalizeAddress } from '@brondal/shared/connect/host-port.ts'
import type {
  ConnectionState,
  ConnectRequest,
  DisconnectNotice,
  HostMessage,
} from '@brondal/shared/connect/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { audioStarted } from '../audio/startup-preferences.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { newLogLine, withLogLine } from '../event-log/subject.ts'
import { startAnswer } from '../first-run/start-question.ts'
import { t } from '../i18n/language.ts'
import {
  chooseNickname,
  FALLBACK_NICKNAME,
  isPlaceholderNickname,
  loadLastNickname,
  saveLastNickname,
} from '../identity/nickname.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { isMainWindow } from '../page/window-route.ts'
import { text } from '../settings/kinds.ts'
import type { EventHandlers, GetClientState, SetClientState, Subject } from '../store/subject.ts'
import {
  type ConnectLinks,
  type ConnectOptions,
  connectStartupBookmarks,
  createConnectLinks,
} from './links.ts'

type ConnectStore = ConnectLinks & {
  /** When a lost connection is tried again, by server tab, as `performance.now()` counts here. */
  nextAttempts: Record<string, number>
  connect(request: ConnectRequest & ConnectOptions): Promise<void>
  disconnect(connectionId?: string): Promise<void>
  disconnectAll(): Promise<void>
}

type Dialogs = { disconnectNotice: DisconnectNotice & { connectionId?: string }; hostMessage: HostMessage }

const SETTINGS = {
  'brondal.client.lastAddress': text(''),
}

/** Opens and closes server tabs. Which tab that is in the end, only the main process knows. */
export const connect: Subject<ConnectStore, Dialogs, typeof SETTINGS> = {
  settings: SETTINGS,
  windows: {
    connect: {
      exact: true,
      load: async () => (await import('./ConnectWindow.tsx')).ConnectWindow,
    },
  },

  store: (set, get) => ({
    nextAttempts: {},
    ...createConnects(set, get),
    ...createConnectLinks(set, get),
  }),
  dialogs: {
    disconnectNotice: {
      load: async () => (await import('./DisconnectNoticeDialog.tsx')).DisconnectNoticeDialog,
    },
    hostMessage: {
      load: async () => (await import('./HostMessageDialog.tsx')).HostMessageDialog,
    },
  },

  events: (set, get) => ({
    'app.connectUrlReceived': (info) => get().applyConnectUrl(info),
    // Other windows hear of the shown tab only.
    ...followReconnects(set),
  }),
  eventsOfAllTabs: (set, get) => ({
    ...followReconnects(set),
    'connection.hostMessageReceived': (message) => get().openDialog('hostMessage', message),
    'connection.disconnected': (notice) => {
      get().openDialog('disconnectNotice', notice)
      showOsNotification(notice.title, notice.message, 'disconnect')
    },
  }),

  started(_, get, allRead) {
    const bookmarks = get().readBookmarks()
    if (isMainWindow()) Promise.all([allRead, audioStarted()]).then(() => connectAsAsked(get, bookmarks))
  },
}

const followReconnects = (set: SetClientState): EventHandlers => ({
  'connection.reconnectScheduled': ({ connectionId, inMs }) =>
    set(({ nextAttempts }) => ({
      nextAttempts: { ...nextAttempts, [connectionId]: performance.now() + inMs },
    })),
})

async function connectAsAsked(get: GetClientState, bookmarks: Promise<void>) {
  await startAnswer()
  const info = await brondalInvoke('app.takePendingConnectUrl').catch(() => null)
  if (info?.address) return get().applyConnectUrl(info)
  await bookmarks
  await connectStartupBookmarks(get)
}

function createConnects(
  set: SetClientState,
  get: GetClientState,
): Pick<ConnectStore, 'connect' | 'disconnect' | 'disconnectAll'> {
  return {
    async connect({ skipNicknamePrompt, onArrival, ...request }) {
      if (!request.newTab && get().connectionState === 'connecting') return
      const asked = request.nickname.trim()
      const needsName = !skipNicknamePrompt && !request.useForumIdentity && isPlaceholderNickname(asked)
      const chosen = needsName ? await chooseNickname(asked || loadLastNickname(), request.identityId) : asked
      if (chosen === null) return
      const nickname = chosen || loadLastNickname() || FALLBACK_NICKNAME
      saveLastNickname(nickname)

      const tab = get().shownTab()
      // The new tab is shown while it still connects, and another one may come after it.
      if (request.newTab) set((state) => ({ tabChoices: state.tabChoices + 1 }))
      const { tabChoices } = get()
      if (!request.newTab) {
        get().closeDialog('disconnectNotice')
        set({ connectionState: 'connecting', statusText: t('status.connecting') })
      }
      let state: ConnectionState
      try {
        state = await tab.ask('connection.connect', { ...request, nickname })
      } catch (error) {
        set((state) => ({
          connectionState: state.connectionState === 'connecting' ? 'error' : state.connectionState,
          statusText: t('status.connectionFailed'),
          ...withLogLine(state, newLogLine('connect', errorText(error), 'error')),
        }))
        // The tab in which the reason stands may have gone again.
        get().openDialog('disconnectNotice', {
          title: t('status.connectionFailed'),
          serverName: normalizeAddress(request.address),
          message: errorText(error),
          timestamp: Date.now(),
        })
        // The new tab has gone again. People are where they were, unless they went elsewhere themselves.
        if (request.newTab && tab.connectionId && get().tabChoices === tabChoices)
          get()
            .setActiveConnection(tab.connectionId)
            .catch(() => {})
        throw error
      }

      if (state === 'connected') await onArrival?.()
      // Whoever has gone to another tab meanwhile stays there undisturbed.
      if (get().tabChoices !== tabChoices) return
      await get().reloadActiveConnectionUi()
      // People may have given up, or closed the tab.
      if (state !== 'connected' || get().connectionState !== 'connected') return
      set({ statusText: t('status.connectedAs', { nickname }) })
      await get().selectNode(SERVER_CHAT_ID, 'server')
    },

    async disconnect(connectionId = get().activeConnectionId ?? undefined) {
      get().closeDialog('disconnectNotice')
      await get().shownTab().ask('connection.disconnect', { connectionId })
      await get().reloadActiveConnectionUi()
      // Nobody is left to be heard.
      if (!get().activeConnectionId && get().voiceState.recording) get().toggleWavRecording()
    },

    async disconnectAll() {
      get().closeDialog('disconnectNotice')
      await brondalInvoke('connection.disconnectAll')
      await get().reloadActiveConnectionUi()
    },
  }
}
