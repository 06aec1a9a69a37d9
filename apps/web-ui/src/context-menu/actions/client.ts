/*
 * Maps the id of each client entry in the context menus to what it does. Entries with a dialog
 * return what it is about, others act through the store or ask the tab whose menu it was. An entry
 * that lacks an id it needs usually throws NotAvailable with its own label, so people read which
 * one failed. Client ids hold only while somebody is connected, so entries that wait for an answer
 * look the id up again before they write.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { pmChannelIdFromClid, pmChannelIdFromUid } from '@brondal/shared/chat/conversation-id.ts'
import { clampLatencyMs, DEFAULT_CLIENT_AUDIO } from '../../audio/client-volume.ts'
import { t } from '../../i18n/language.ts'
import { clientIdToReach } from '../../moderation/current-client-id.ts'
import {
  clientIdOf,
  findOwnChannelId,
  treeClientNickname,
  treeClientUniqueId,
} from '../../store/walk-tree.ts'
import { promptOnActiveTab } from '../../text-input/tab-prompt.ts'
import { type ActionCall, type ContextAction, clientIdOr, copy, NotAvailable } from './action.ts'

/**
 * An id that ends in a point takes an argument: what follows the point arrives as call.argument,
 * as with the channel to move somebody to.
 */
export const clientActions: Record<string, ContextAction> = {
  'user.chat': { inMainWindow: true, alsoOffline: true, run: openPrivateChat },
  'user.info': { inMainWindow: true, run: ({ node, get }) => get().selectNode(node.id, node.type) },
  'user.changeNickname': { run: changeNickname },
  'user.copyNickname': {
    alsoOffline: true,
    run: ({ node }) => copy(treeClientNickname(node), t('common.nickname')),
  },
  'user.copyUid': { alsoOffline: true, run: copyUniqueId },
  'user.description': { needs: 'connection.editClientDescription', run: changeDescription },
  'user.moveOwnChannel': { run: (call) => move(call, findOwnChannelId(call.get().tree)) },
  'user.moveTo.': { run: (call) => move(call, call.argument) },

  'user.poke': {
    opens: 'pokeSendTarget',
    run: ({ node }) => ({
      ...targetOf(node, t('contextAction.poke')),
      uniqueId: treeClientUniqueId(node) ?? undefined,
    }),
  },
  'user.connectionInfo': {
    needs: 'connection.getClientConnectionInfo',
    opens: 'clientConnectionInfoTarget',
    run: ({ node }) => targetOf(node, t('contextAction.connectionInfo')),
  },

  'user.mute': { needs: 'voice.setClientLocalAudio', run: toggleLocalMute },
  'user.latency': { needs: 'voice.setClientLocalAudio', run: changeLatency },
  'user.volume': {
    needs: 'voice.setClientLocalAudio',
    opens: 'volumeDialogTarget',
    // Volume needs a client id to act on; the unique id goes along and may be missing.
    run: ({ node }) => ({
      ...targetOf(node, t('contextAction.volume')),
      uniqueId: treeClientUniqueId(node),
    }),
  },

  'user.permissions.client': {
    needs: 'app.openPermissionEditorWindow',
    run: (call) => editPermissions(call, t('contextAction.clientPermissions'), { tab: 'client' }),
  },
  'user.permissions.channel': {
    needs: 'app.openPermissionEditorWindow',
    run: (call) =>
      editPermissions(call, t('contextAction.clientChannelPermissions'), {
        tab: 'client-channel',
        channelId: channelIdOf(call.node) || undefined,
      }),
  },
  'user.complain': { needs: 'connection.addComplaint', opens: 'adminTool', run: complain },
  'user.offlineMessage': {
    needs: 'connection.sendOfflineMessage',
    opens: 'adminTool',
    alsoOffline: true,
    // Works for people who have left because it relies on the unique id alone, never on a client
    // id.
    run: ({ node }) => {
      const targetUid = treeClientUniqueId(node)
      if (!targetUid) throw new NotAvailable(t('contextAction.offlineMessage'))
      return { mode: 'offlineMessageForm', targetUid, targetName: treeClientNickname(node) }
    },
  },
  'user.permissionOverview': {
    needs: 'connection.getPermissionOverview',
    opens: 'adminTool',
    // The overview is asked for by database id, which the tree node does not supply here, so the
    // server is asked for it first.
    run: async (call) => {
      const targetDatabaseId = await databaseIdOf(call, t('contextAction.permissionOverview'))
      return {
        mode: 'permissionOverview',
        targetDatabaseId,
        targetChannelId: channelIdOf(call.node),
        targetName: treeClientNickname(call.node),
      }
    },
  },
}

/**
 * Throws NotAvailable under the given label when the node has no client id, so no dialog opens
 * without somebody to act on.
 */
function targetOf(node: TreeNode, label: string) {
  return { clientId: clientIdOr(node, label), nickname: treeClientNickname(node) }
}

/** 0 for somebody who is in no channel. */
function channelIdOf({ parentId }: TreeNode): number {
  // Takes off a leading "c-" or "ch-": "ch-12" gives 12. A missing parent or anything that is no
  // number becomes NaN, and then 0.
  return Number(parentId?.replace(/^ch?-/, '')) || 0
}

async function openPrivateChat({ node, get }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  // The client id of somebody who has left may belong to another by now.
  const clientId = node.flags?.includes('offline') ? null : clientIdOf(node)
  // The unique id comes first, since it still names the same person after they reconnect. The
  // client id serves only those who have none and are still there.
  const tabId = uniqueId ? pmChannelIdFromUid(uniqueId) : clientId && pmChannelIdFromClid(clientId)
  if (tabId) await get().writeInChat(tabId, treeClientNickname(node))
}

async function changeNickname({ node, tab }: ActionCall) {
  const nickname = await promptOnActiveTab({
    title: t('menu.self.changeNickname'),
    label: t('menu.self.changeNicknamePrompt'),
    icon: 'client-change_nickname',
    initialValue: treeClientNickname(node),
    maxLength: 30,
  })
  // Cancelling and a name of nothing but spaces both leave the nickname as it is.
  if (nickname?.trim()) await tab.ask('connection.setOwnNickname', { nickname: nickname.trim() })
}

async function copyUniqueId({ node }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new NotAvailable(t('contextAction.copyUniqueId'))
  await copy(uniqueId, t('contextAction.uniqueId'))
}

/**
 * The request wants the id of the tree node, "u-5" for client 5, not the bare number.
 */
const userInfoOf = ({ tab }: ActionCall, clientId: number) =>
  tab.ask('connection.getUserInfo', `u-${clientId}`)

/** Of somebody who may have left or come back while others wrote about them. */
function currentClientIdOf({ node, get }: ActionCall): number {
  // The node is as old as the menu, so its ids and nickname are checked against the present state
  // of the store.
  const [clientId, uniqueId] = [clientIdOf(node), treeClientUniqueId(node)]
  return clientIdToReach({ clientId, uniqueId, nickname: treeClientNickname(node) }, get())
}

async function changeDescription(call: ActionCall) {
  const clientId = clientIdOr(call.node, t('contextAction.description'))
  const known = (await userInfoOf(call, clientId))?.description ?? ''
  // The answer may take a while, and the prompt opens on the active tab. If people have gone to
  // another one by then, it would appear over the wrong server.
  if (!call.tab.isShown()) return
  const description = await promptOnActiveTab({
    title: t('contextAction.changeDescription'),
    label: t('contextAction.descriptionPrompt'),
    initialValue: known,
    allowEmpty: true,
  })
  // Null means cancelled. An empty text is a real answer that clears the description, so it must
  // not be treated alike; an unchanged text is not sent.
  if (description !== null && description !== known)
    await call.tab.ask('connection.editClientDescription', {
      clientId: currentClientIdOf(call),
      description,
    })
}

/**
 * Serves both move entries. The target is null when people's own channel is not found, and that
 * ends as NotAvailable, as does an id that does not start with "ch-".
 */
async function move({ node, get }: ActionCall, channelId: string | null) {
  // The store decides who moves along with the clicked client, so this may be more than one id.
  const clientIds = get().resolveMoveClientIds(node)
  if (clientIds.length === 0 || !channelId?.startsWith('ch-')) throw new NotAvailable(t('contextAction.move'))
  await get().moveClientsToChannel(clientIds, channelId)
}

/**
 * Somebody whose audio was never changed has no entry; the defaults stand in for it.
 */
const audioOf = ({ get }: ActionCall, clientId: number) => get().clientAudio[clientId] ?? DEFAULT_CLIENT_AUDIO

/**
 * Turns the present state round and tells people the outcome. The value read before the change
 * picks the message: if it was true, the client has just been unmuted.
 */
function toggleLocalMute(call: ActionCall) {
  const { node, get, say } = call
  const clientId = clientIdOf(node)
  if (!clientId) return
  const { muted } = audioOf(call, clientId)
  // The unique id goes along when there is one, since the client id alone does not outlast the
  // connection.
  get().setClientLocalAudio(clientId, { muted: !muted }, treeClientUniqueId(node) ?? undefined)
  const nickname = treeClientNickname(node)
  say(t(muted ? 'voice.unmutedLocally' : 'voice.mutedLocally', { nickname }))
}

async function changeLatency(call: ActionCall) {
  const { node, get } = call
  const clientId = clientIdOf(node)
  if (!clientId) return
  const answer = await promptOnActiveTab({
    title: t('voice.latency'),
    label: t('voice.latencyPrompt'),
    type: 'number',
    initialValue: String(audioOf(call, clientId).latencyMs),
  })
  // Only cancelling leaves the latency alone. An empty answer goes on and resets it.
  if (answer === null) return
  // Empty text, 0 and anything that is no number fall back to the default; other numbers are
  // brought into the permitted range.
  const latencyMs = clampLatencyMs(Number(answer) || DEFAULT_CLIENT_AUDIO.latencyMs)
  // The prompt may have stood open for long, so the client id is looked up again instead of using
  // the one from the start.
  get().setClientLocalAudio(currentClientIdOf(call), { latencyMs }, treeClientUniqueId(node) ?? undefined)
}

async function editPermissions(
  { node, tab }: ActionCall,
  label: string,
  subject: { tab: 'client' | 'client-channel'; channelId?: number },
) {
  // Checked before the request, so the editor is not opened for a node without a client id.
  const clientId = clientIdOr(node, label)
  await tab.ask('app.openPermissionEditorWindow', { ...subject, clientId })
}

/**
 * The form needs the database id, so the dialog opens only after the server has given it.
 */
async function complain(call: ActionCall) {
  const targetDatabaseId = await databaseIdOf(call, t('contextAction.complaint'))
  return { mode: 'complaintForm', targetDatabaseId, targetName: treeClientNickname(call.node) }
}

/**
 * A refused request, an answer without a database id and an id of 0 all end alike, as NotAvailable
 * with the label of the entry that asked.
 */
async function databaseIdOf(call: ActionCall, label: string): Promise<number> {
  const info = await userInfoOf(call, clientIdOr(call.node, label)).catch(() => null)
  if (!info?.databaseId) throw new NotAvailable(label)
  return info.databaseId
}
