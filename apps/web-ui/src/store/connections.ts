import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import { normalizeAddress } from '@brondal/shared/connect/host-port.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { isMainWindow } from '../app/window-route.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { findOwnClient, treeClientNickname } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import {
  chooseNickname,
  FALLBACK_NICKNAME,
  isPlaceholderNickname,
  loadLastNickname,
  saveLastNickname,
} from '../identity/nickname.ts'
import { showActiveTab } from './active-tab.ts'
import { loadChatMessages } from './chat-tabs.ts'
import { readInOrder } from './event-gate.ts'
import { newLogLine, withLogLine } from './event-log.ts'
import { NO_TARGETS } from './stale-targets.ts'
import type { ConnectionActions, GetClientState, SetClientState } from './state.ts'
import { refreshVoiceState } from './voice.ts'

type TabActions = Pick<
  ConnectionActions,
  'connect' | 'disconnect' | 'disconnectAll' | 'setActiveConnection' | 'reloadActiveConnectionUi'
>

/** Opens, shows and closes server tabs. Which tab that is in the end, only the main process knows. */
export function createConnections(set: SetClientState, get: GetClientState): TabActions {
  /** The tab that people have just chosen and do not see yet. */
  let chosenId: string | undefined
  /** Counts how often people chose a tab. */
  let choices = 0

  async function loadRest() {
    const { activeChatChannelId, connectionState } = get()
    // The main process reads more of whatever is selected in the main window.
    if (connectionState === 'connected' && isMainWindow())
      brondalInvoke('connection.selectNode', SERVER_CHAT_ID).catch(() => {})
    await Promise.all([
      activeChatChannelId && loadChatMessages(set, get, activeChatChannelId),
      refreshVoiceState(set).catch(() => {}),
    ])
  }

  return {
    async connect({ skipNicknamePrompt, ...request }) {
      if (!request.newTab && get().connectionState === 'connecting') return
      const asked = request.nickname.trim()
      const needsName = !skipNicknamePrompt && !request.useForumIdentity && isPlaceholderNickname(asked)
      const chosen = needsName ? await chooseNickname(asked || loadLastNickname(), request.identityId) : asked
      if (chosen === null) return
      const nickname = chosen || loadLastNickname() || FALLBACK_NICKNAME
      saveLastNickname(nickname)

      if (!request.newTab) {
        set({
          connectionState: 'connecting',
          statusText: t('status.connecting'),
          connectDialogOpen: false,
          disconnectNotice: null,
          ...NO_TARGETS,
        })
      }
      const { activeConnectionId } = get()
      const choicesBefore = choices
      try {
        await brondalInvoke('connection.connect', { ...request, nickname })
      } catch (error) {
        set((state) => ({
          connectionState: state.connectionState === 'connecting' ? 'error' : state.connectionState,
          statusText: t('status.connectionFailed'),
          // The tab in which the reason stands may have gone again.
          disconnectNotice: {
            title: t('status.connectionFailed'),
            serverName: normalizeAddress(request.address),
            message: errorText(error),
            timestamp: Date.now(),
          },
          ...withLogLine(state, newLogLine('connect', errorText(error), 'error')),
        }))
        // The new tab has gone again. People are where they were, unless they went elsewhere themselves.
        if (request.newTab && activeConnectionId && choices === choicesBefore)
          get()
            .setActiveConnection(activeConnectionId)
            .catch(() => {})
        throw error
      }

      await get().reloadActiveConnectionUi()
      set({ connectDialogOpen: false })
      // People may have given up, or closed the tab.
      if (get().connectionState !== 'connected') return
      const own = findOwnClient(get().tree)
      set({ statusText: t('status.connectedAs', { nickname: own ? treeClientNickname(own) : nickname }) })
      await get().selectNode(SERVER_CHAT_ID, 'server')
    },

    async disconnect(connectionId) {
      set({ disconnectNotice: null })
      await brondalInvoke('connection.disconnect', { connectionId })
      await get().reloadActiveConnectionUi()
      if (get().activeConnectionId || !get().recording) return
      set({ recording: false })
      brondalInvoke('voice.stopRecording', { discard: true }).catch(() => {})
    },

    async disconnectAll() {
      set({ disconnectNotice: null })
      await brondalInvoke('connection.disconnectAll')
      await get().reloadActiveConnectionUi()
    },

    async setActiveConnection(connectionId) {
      if (connectionId === (chosenId ?? get().activeConnectionId)) return
      chosenId = connectionId
      choices++
      try {
        // What the change itself tells comes after the reads, so that people see one change and not five.
        await readInOrder(async () =>
          showActiveTab(set, await brondalInvoke('connection.chooseTab', { connectionId })),
        )
      } finally {
        if (chosenId === connectionId) chosenId = undefined
      }
      await loadRest()
    },

    async reloadActiveConnectionUi(list) {
      await readInOrder(() => showActiveTab(set, list))
      await loadRest()
    },
  }
}
