import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { classifyChannelJoinError } from '@brondal/shared/channels/join-errors.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import { readSetting } from '../settings/settings.ts'
import { handToMainWindow } from '../store/hand-over.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import {
  clientIdOf,
  filterClientNodeIds,
  findNode,
  findOwnChannelId,
  findOwnClient,
  isOwnClient,
  parseClientNumericId,
  positiveInteger,
} from '../store/walk-tree.ts'
import { promptOnActiveTab } from '../text-input/tab-prompt.ts'
import type { ChannelPasswordRequest } from './ChannelPasswordDialog.tsx'

type ChannelsStore = {
  /** Where people want to be, until they are somewhere else than before. The server may still have to answer, or refuse. */
  wantedChannelId: string | null
  /** Why the last password was refused; shown in the dialog. */
  channelPasswordError: string | null
  /** What people write from now on is meant for that channel, long before the server has answered. */
  writeInChannel(channelId: string): void
  joinChannel(channelId: string, password?: string): Promise<void>
  resolveMoveClientIds(node: TreeNode): number[]
  moveClientsToChannel(clientIds: number[], channelId: string, password?: string): Promise<void>
  moveChannelsInTree(
    channelIds: string[],
    targetChannelId: string,
    mode: 'before' | 'after' | 'child',
  ): Promise<void>
}

/** Enters channels, and moves clients and channels about. */
export const channels: Subject<ChannelsStore, { channelPasswordRequest: ChannelPasswordRequest }> = {
  store: createMoves,
  dialogs: {
    channelPasswordRequest: {
      belongsTo: 'connection',
      load: async () => (await import('./ChannelPasswordDialog.tsx')).ChannelPasswordDialog,
    },
  },

  tabChosen: () => ({ wantedChannelId: null }),
  clientsChanged(changes, set) {
    if (changes.some(({ was, is }) => is && isOwnClient(is) && was?.parentId !== is.parentId))
      set({ wantedChannelId: null })
  },
}

function createMoves(set: SetClientState, get: GetClientState): ChannelsStore {
  const nameOf = (channelId: string) => findNode(get().tree, channelId)?.name ?? channelId
  const needsPassword = (channelId: string) =>
    findNode(get().tree, channelId)?.flags?.includes('password') ?? false

  function askForPassword(channelId: string) {
    if (handToMainWindow(get, 'joinChannel', channelId)) return
    set({ channelPasswordError: null })
    get().openDialog('channelPasswordRequest', { channelId, channelName: nameOf(channelId) })
  }

  /** People read a refusal in passing. What they can do nothing about also stands in the log. */
  function reportRefusal(error: unknown) {
    const message = joinErrorText(error)
    if (classifyChannelJoinError(error).kind === 'other') get().pushLocalEvent(message, 'error')
    get().showToast(message)
  }

  return {
    wantedChannelId: null,
    channelPasswordError: null,

    writeInChannel(channelId) {
      if (handToMainWindow(get, 'writeInChannel', channelId)) return get().askToWrite()
      set({ wantedChannelId: channelId })
      if (!readSetting('brondal.settings.chat.switchChannel')) return get().askToWrite()
      get()
        .writeInChat(channelId, nameOf(channelId))
        .catch(() => {})
    },

    async joinChannel(channelId, password) {
      if (!password && channelId === findOwnChannelId(get().tree)) {
        // Whoever is there already wants to write there.
        get().askToWrite()
        return get().selectNode(channelId, 'channel')
      }
      if (!password && needsPassword(channelId)) return askForPassword(channelId)
      const tab = get().shownTab()
      if (!password) get().writeInChannel(channelId)
      try {
        await tab.ask('connection.joinChannel', { channelId, password })
      } catch (error) {
        if (!tab.isShown()) return
        const { kind } = classifyChannelJoinError(error)
        // Some channels have a password of which the tree knows nothing.
        if (!password && kind === 'password') askForPassword(channelId)
        else if (get().channelPasswordRequest?.channelId === channelId)
          set({ channelPasswordError: joinErrorText(error) })
        else reportRefusal(error)
        return
      }
      if (!tab.isShown()) return
      get().closeDialog('channelPasswordRequest')
      // As it goes, the dialog gives the keyboard back to the tree.
      if (password) setTimeout(() => get().writeInChannel(channelId))
      await get().selectNode(channelId, 'channel')
    },

    resolveMoveClientIds({ id }) {
      const { selectedNodeIds, tree } = get()
      const own = parseClientNumericId(id)
      if (!selectedNodeIds.includes(id)) return own ? [own] : []
      const selected = filterClientNodeIds(tree, selectedNodeIds).map((nodeId) =>
        parseClientNumericId(nodeId),
      )
      return positiveIds([...selected, own])
    },

    async moveClientsToChannel(clientIds, channelId, password) {
      const ids = positiveIds(clientIds)
      if (ids.length === 0) return
      const { ask, show } = get().shownTab()
      const entered =
        password || !needsPassword(channelId)
          ? password
          : await promptOnActiveTab({
              title: t('channelPassword.title'),
              label: t('channelPassword.prompt', { channel: nameOf(channelId) }),
              type: 'password',
            })
      if (entered === null) return
      const self = findOwnClient(get().tree)
      if (self && ids.includes(clientIdOf(self) ?? 0)) get().writeInChannel(channelId)
      const [clientId = 0, ...others] = ids
      try {
        if (others.length === 0) {
          await ask('connection.moveClient', { clientId, channelId, password: entered })
        } else {
          const count = await ask('connection.moveClients', { clientIds: ids, channelId, password: entered })
          get().pushLocalEvent(t('channels.clientsMoved', { count }))
        }
      } catch (error) {
        reportRefusal(error)
      }
      show({ selectedNodeIds: [] })
    },

    async moveChannelsInTree(channelIds, targetChannelId, mode) {
      const ids = [...new Set(channelIds)].filter((id) => id.startsWith('ch-'))
      if (ids.length === 0 || !targetChannelId.startsWith('ch-')) return
      try {
        await get().shownTab().ask('connection.moveChannels', { channelIds: ids, targetChannelId, mode })
      } catch (error) {
        get().pushLocalEvent(errorText(error), 'error')
      }
    },
  }
}

const positiveIds = (ids: (number | null)[]) => [
  ...new Set(ids.map(positiveInteger).filter((id) => id !== null)),
]

function joinErrorText(error: unknown): string {
  const { key } = classifyChannelJoinError(error)
  return key ? t(key) : errorText(error) || t('channels.joinFailed')
}
