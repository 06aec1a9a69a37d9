import { classifyChannelJoinError } from '@brondal/shared/channels/join-errors.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { filterClientNodeIds, findNode, parseClientNumericId, positiveInteger } from '../channel-tree/walk.ts'
import { t } from '../i18n/language.ts'
import { handToMainWindow } from './main-window.ts'
import { promptOnActiveTab } from './prompts.ts'
import type { GetClientState, SetClientState, TreeActions } from './state.ts'

type MoveActions = Pick<
  TreeActions,
  'joinChannel' | 'resolveMoveClientIds' | 'moveClientsToChannel' | 'moveChannelsInTree'
>

/** Enters channels, and moves clients and channels about. */
export function createMoves(set: SetClientState, get: GetClientState): MoveActions {
  const nameOf = (channelId: string) => findNode(get().tree, channelId)?.name ?? channelId
  const needsPassword = (channelId: string) =>
    findNode(get().tree, channelId)?.flags?.includes('password') ?? false

  function askForPassword(channelId: string) {
    if (handToMainWindow(get, 'joinChannel', channelId)) return
    set({ channelPasswordRequest: { channelId, channelName: nameOf(channelId) }, channelPasswordError: null })
  }

  /** People read a refusal in passing. What they can do nothing about also stands in the log. */
  function reportRefusal(error: unknown) {
    const { kind, message } = classifyChannelJoinError(error)
    if (kind === 'other') get().pushLocalEvent(message, 'error')
    get().showToast(message)
  }

  return {
    async joinChannel(channelId, password) {
      if (!password && needsPassword(channelId)) return askForPassword(channelId)
      const { activeConnectionId } = get()
      try {
        await brondalInvoke('connection.joinChannel', { channelId, password })
      } catch (error) {
        if (get().activeConnectionId !== activeConnectionId) return
        const { kind, message } = classifyChannelJoinError(error)
        // Some channels have a password of which the tree knows nothing.
        if (!password && kind === 'password') askForPassword(channelId)
        else if (get().channelPasswordRequest?.channelId === channelId) set({ channelPasswordError: message })
        else reportRefusal(error)
        return
      }
      if (get().activeConnectionId !== activeConnectionId) return
      get().clearChannelPasswordRequest()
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
      const entered =
        password || !needsPassword(channelId)
          ? password
          : await promptOnActiveTab({
              title: t('channelPassword.title'),
              label: t('channelPassword.prompt', { channel: nameOf(channelId) }),
              type: 'password',
            })
      if (entered === null) return
      const [clientId = 0, ...others] = ids
      try {
        if (others.length === 0) {
          await brondalInvoke('connection.moveClient', { clientId, channelId, password: entered })
        } else {
          await brondalInvoke('connection.moveClients', { clientIds: ids, channelId, password: entered })
          get().pushLocalEvent(`${ids.length} Clients verschoben`)
        }
      } catch (error) {
        reportRefusal(error)
      }
      set({ selectedNodeIds: [] })
    },

    async moveChannelsInTree(channelIds, targetChannelId, mode) {
      const ids = [...new Set(channelIds)].filter((id) => id.startsWith('ch-'))
      if (ids.length === 0 || !targetChannelId.startsWith('ch-')) return
      try {
        await brondalInvoke('connection.moveChannels', { channelIds: ids, targetChannelId, mode })
      } catch (error) {
        get().pushLocalEvent(errorText(error) || 'Channel konnte nicht verschoben werden', 'error')
      }
    },
  }
}

const positiveIds = (ids: (number | null)[]) => [
  ...new Set(ids.map(positiveInteger).filter((id) => id !== null)),
]
