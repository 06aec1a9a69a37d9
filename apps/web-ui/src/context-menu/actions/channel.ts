/*
 * Maps the id of each channel entry in the context menus to what it does. An entry gets the
 * clicked node and the tab whose menu it was, and most send their request through that tab, so it
 * reaches the right server even if people have switched since. Joining, showing the details and
 * copying the name work without a request of their own here. An entry with a dialog only returns
 * what the dialog is to be about.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { t } from '../../i18n/language.ts'
import { confirmOnActiveTab } from '../../text-input/tab-prompt.ts'
import { type ActionCall, type ContextAction, copy } from './action.ts'

export const channelActions: Record<string, ContextAction> = {
  'channel.join': { run: ({ node, get }) => get().joinChannel(node.id) },
  'channel.info': { inMainWindow: true, run: ({ node, get }) => get().selectNode(node.id, node.type) },
  'channel.copyName': { run: ({ node }) => copy(node.name, t('contextAction.channelName')) },
  'channel.invite': {
    opens: 'inviteFriendOpen',
    // Nothing is sent from here: the returned object is what the invitation dialog starts with.
    run: ({ node, tab }) => ({ connectionId: tab.connectionId, channelId: node.id }),
  },

  'channel.subscribe': { needs: 'connection.subscribeChannel', run: (call) => subscribe(call, true) },
  'channel.unsubscribe': { needs: 'connection.subscribeChannel', run: (call) => subscribe(call, false) },
  'channel.createBot': {
    needs: 'musicBots.create',
    run: ({ node, tab }) => tab.ask('musicBots.create', { channelId: node.id }),
  },
  'channel.delete': {
    needs: 'connection.deleteChannel',
    run: async ({ node, tab }) => {
      const question = t('channels.confirmDelete', { channel: node.name })
      const isMeant = await confirmOnActiveTab({
        question: `${question} ${t('channels.deletesAlso')}`,
        act: t('common.delete'),
      })
      // Deleting needs a clear yes. The request still goes to the tab of the menu, which was fixed
      // before the question was asked.
      if (isMeant) await tab.ask('connection.deleteChannel', { channelId: node.id })
    },
  },

  'channel.files': {
    needs: 'app.openChannelFilesWindow',
    run: ({ node, tab }) =>
      tab.ask('app.openChannelFilesWindow', { channelId: node.id, channelName: node.name }),
  },
  'channel.create': { needs: 'app.openChannelEditWindow', run: (call) => createChannel(call) },
  'channel.createSub': {
    needs: 'app.openChannelEditWindow',
    // The clicked channel becomes the parent. The plain entry for creating passes none.
    run: (call) => createChannel(call, call.node.id),
  },
  'channel.edit': {
    needs: 'app.openChannelEditWindow',
    run: ({ node, tab }) =>
      tab.ask('app.openChannelEditWindow', { mode: 'edit', channelId: node.id, name: rawNameOf(node) }),
  },
  'channel.editDescription': {
    needs: 'app.openChannelDescriptionWindow',
    inMainWindow: true,
    // The editor is loaded on first use and gets the whole call, as it needs more than the node.
    run: async (call) => {
      const { openChannelDescriptionEditorForChannel } = await import('./edit-description.ts')
      await openChannelDescriptionEditorForChannel(call)
    },
  },
}

/**
 * One request serves both directions; the flag tells which.
 */
const subscribe = ({ node, tab }: ActionCall, wanted: boolean) =>
  tab.ask('connection.subscribeChannel', { channelId: node.id, subscribe: wanted })

/**
 * Without a parent the field is undefined. The name starts empty because the channel does not
 * exist yet.
 */
const createChannel = ({ tab }: ActionCall, parentChannelId?: string) =>
  tab.ask('app.openChannelEditWindow', { mode: 'create', name: '', parentChannelId })

/** With the tag that makes a channel a spacer. */
const rawNameOf = ({ meta, name }: TreeNode) => meta?.rawName || name
