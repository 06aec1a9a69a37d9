/*
 * Maps the ids of channel menu entries to what they do. Some go through the store, while others
 * send a request to the main process straight away or open another window there. Entries with
 * needs depend on a request that not every main process may offer. The windows for files and
 * editing also get the active connection's id, so that they belong to the right server.
 */
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { brondalInvoke } from '../../bridge/brondal.ts'
import { type ActionCall, activeConnection, type ContextAction, copy } from './action.ts'

/**
 * The helpers below are called inside arrow functions, since subscribe is a const and does not
 * exist yet while this object is built.
 */
export const channelActions: Record<string, ContextAction> = {
  'channel.join': { run: ({ node, get }) => get().joinChannel(node.id) },
  'channel.info': { inMainWindow: true, run: ({ node, get }) => get().selectNode(node.id, node.type) },
  'channel.copyName': { run: ({ node }) => copy(node.name, 'Channelname') },
  'channel.invite': { run: ({ node, get }) => get().copyInviteLink(node.id) },

  'channel.subscribe': { needs: 'connection.subscribeChannel', run: (call) => subscribe(call, true) },
  'channel.unsubscribe': { needs: 'connection.subscribeChannel', run: (call) => subscribe(call, false) },
  'channel.createBot': {
    needs: 'musicBots.create',
    run: ({ node }) => brondalInvoke('musicBots.create', { channelId: node.id }),
  },
  'channel.delete': {
    needs: 'connection.deleteChannel',
    run: async ({ node, onThisTab }) => {
      // The question blocks the page, and cancelling it sends nothing.
      if (!window.confirm(`Channel „${node.name}“ wirklich löschen?`)) return
      // Until then the page heard nothing, not even that it shows another server.
      await onThisTab(brondalInvoke('connection.listTabs'))
      // Reached only if the same tab is still active. Channel ids are meaningful only on their own
      // server, so deleting after a change of tab could hit a different channel.
      await brondalInvoke('connection.deleteChannel', { channelId: node.id })
    },
  },

  'channel.files': {
    needs: 'app.openChannelFilesWindow',
    run: async ({ node, get }) => {
      const channel = { channelId: node.id, channelName: node.name }
      await brondalInvoke('app.openChannelFilesWindow', { ...channel, ...activeConnection(get) })
    },
  },
  'channel.create': { needs: 'app.openChannelEditWindow', run: (call) => createChannel(call) },
  'channel.createSub': {
    needs: 'app.openChannelEditWindow',
    run: (call) => createChannel(call, call.node.id),
  },
  'channel.edit': {
    needs: 'app.openChannelEditWindow',
    run: async ({ node, get }) => {
      // The raw name goes into the editor, because saving the shown name would lose a spacer's
      // tag.
      const channel = { mode: 'edit', channelId: node.id, name: rawNameOf(node) } as const
      await brondalInvoke('app.openChannelEditWindow', { ...channel, ...activeConnection(get) })
    },
  },
}

const subscribe = ({ node }: ActionCall, wanted: boolean) =>
  brondalInvoke('connection.subscribeChannel', { channelId: node.id, subscribe: wanted })

/**
 * Without a parent the new channel is at the top level; createSub passes the id of the clicked
 * channel.
 */
async function createChannel({ get }: ActionCall, parentChannelId?: string) {
  const channel = { mode: 'create', name: '', parentChannelId } as const
  await brondalInvoke('app.openChannelEditWindow', { ...channel, ...activeConnection(get) })
}

/** With the tag that makes a channel a spacer. */
const rawNameOf = ({ meta, name }: TreeNode) => meta?.rawName || name
