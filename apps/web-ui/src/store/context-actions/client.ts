/*
 * Maps the ids of client menu entries to what they do, from chat and nickname to local audio,
 * permissions and complaints. The client id needed for most requests comes from the tree node,
 * while database ids must first be fetched from the server. Actions that wait for such an answer
 * use onThisTab, because a client id means somebody else on another server. Where something needed
 * is missing, several actions throw NotAvailable with their label, and others simply do nothing.
 */
import { pmChannelIdFromClid, pmChannelIdFromUid } from '@brondal/shared/chat/conversation-id.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { clampLatencyMs, DEFAULT_CLIENT_AUDIO } from '../../audio/client-volume.ts'
import { brondalInvoke } from '../../bridge/brondal.ts'
import {
  clientIdOf,
  findOwnChannelId,
  treeClientNickname,
  treeClientUniqueId,
} from '../../channel-tree/walk.ts'
import { promptOnActiveTab } from '../prompts.ts'
import {
  type ActionCall,
  activeConnection,
  type ContextAction,
  clientIdOr,
  copy,
  NotAvailable,
} from './action.ts'

/**
 * Function declarations can be named here directly although they stand further down. Turned into
 * const arrows, they would not exist yet when this object is built.
 */
export const clientActions: Record<string, ContextAction> = {
  'user.chat': { inMainWindow: true, run: openPrivateChat },
  'user.info': { inMainWindow: true, run: ({ node, get }) => get().selectNode(node.id, node.type) },
  'user.changeNickname': { run: changeNickname },
  'user.copyNickname': { run: ({ node }) => copy(treeClientNickname(node), 'Nickname') },
  'user.copyUid': { run: copyUniqueId },
  'user.description': { needs: 'connection.editClientDescription', run: changeDescription },
  'user.moveOwnChannel': { run: (call) => move(call, findOwnChannelId(call.get().tree)) },
  'user.moveTo.': { run: (call) => move(call, call.argument) },

  'user.poke': {
    // The window of received pokes came together with the dialog that sends them.
    needs: 'app.openPokeReceivedWindow',
    inMainWindow: true,
    run: ({ node, get }) => get().openPokeSend(targetOf(node, 'Anstupsen')),
  },
  'user.connectionInfo': {
    needs: 'connection.getClientConnectionInfo',
    inMainWindow: true,
    run: ({ node, get }) => get().setClientConnectionInfoTarget(targetOf(node, 'Verbindungsinformationen')),
  },

  'user.mute': { needs: 'voice.setClientLocalAudio', run: toggleLocalMute },
  'user.latency': { needs: 'voice.setClientLocalAudio', run: changeLatency },
  'user.volume': {
    needs: 'voice.setClientLocalAudio',
    inMainWindow: true,
    run: ({ node, get }) =>
      get().openVolumeDialog({ ...targetOf(node, 'Lautstärke'), uniqueId: treeClientUniqueId(node) }),
  },

  'user.permissions.client': {
    needs: 'app.openPermissionEditorWindow',
    run: (call) => editPermissions(call, 'Client-Berechtigungen', { tab: 'client' }),
  },
  'user.permissions.channel': {
    needs: 'app.openPermissionEditorWindow',
    run: (call) =>
      editPermissions(call, 'Client-Channel-Berechtigungen', {
        tab: 'client-channel',
        channelId: channelIdOf(call.node) || undefined,
      }),
  },
  'user.complain': { needs: 'connection.addComplaint', inMainWindow: true, run: complain },
  'user.offlineMessage': {
    needs: 'connection.sendOfflineMessage',
    inMainWindow: true,
    run: ({ node, get }) => {
      const targetUid = treeClientUniqueId(node)
      // An offline message is addressed by unique id, so a client without one cannot get it.
      if (!targetUid) throw new NotAvailable('Offline-Nachricht')
      get().setAdminTool({ mode: 'offlineMessageForm', targetUid, targetName: treeClientNickname(node) })
    },
  },
  'user.permissionOverview': {
    needs: 'connection.getPermissionOverview',
    inMainWindow: true,
    run: async (call) => {
      // The dialog opens only once the database id is known; a failed lookup ends the action
      // before setAdminTool.
      const targetDatabaseId = await databaseIdOf(call, 'Rechte-Übersicht')
      const targetChannelId = channelIdOf(call.node)
      call.get().setAdminTool({ mode: 'permissionOverview', targetDatabaseId, targetChannelId })
    },
  },
}

function targetOf(node: TreeNode, label: string) {
  return { clientId: clientIdOr(node, label), nickname: treeClientNickname(node) }
}

/** 0 for somebody who is in no channel. */
function channelIdOf({ parentId }: TreeNode): number {
  // Takes the prefix c- or ch- off, so "ch-12" gives 12. A missing parent or one that is not a
  // number, such as the server, gives NaN and so 0.
  return Number(parentId?.replace(/^ch?-/, '')) || 0
}

async function openPrivateChat({ node, get }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  // The client id of somebody who has left may belong to another by now.
  const clientId = node.flags?.includes('offline') ? null : clientIdOf(node)
  // The unique id is preferred, as it stays with a person when they reconnect. Somebody offline
  // without one yields null, and no chat is opened.
  const tabId = uniqueId ? pmChannelIdFromUid(uniqueId) : clientId && pmChannelIdFromClid(clientId)
  if (tabId) await get().writeInChat(tabId, treeClientNickname(node))
}

async function changeNickname({ node }: ActionCall) {
  const nickname = await promptOnActiveTab({
    title: 'Nickname ändern',
    label: 'Neuer Nickname:',
    icon: 'client-change_nickname',
    initialValue: treeClientNickname(node),
    maxLength: 30,
  })
  // Null from cancelling and a name of only spaces both leave the nickname as it is.
  if (nickname?.trim()) await brondalInvoke('connection.setOwnNickname', { nickname: nickname.trim() })
}

async function copyUniqueId({ node }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new NotAvailable('Unique ID kopieren')
  await copy(uniqueId, 'Unique ID')
}

const userInfoOf = (clientId: number) => brondalInvoke('connection.getUserInfo', `u-${clientId}`)

async function changeDescription({ node, onThisTab }: ActionCall) {
  const clientId = clientIdOr(node, 'Beschreibung')
  // The present description is fetched first to fill the prompt. No user info or no description
  // counts as empty text.
  const known = (await onThisTab(userInfoOf(clientId)))?.description ?? ''
  const description = await promptOnActiveTab({
    title: 'Beschreibung ändern',
    label: 'Beschreibung:',
    initialValue: known,
    allowEmpty: true,
  })
  // Null means cancelled, while an empty text is a valid answer that removes the description. An
  // unchanged text sends no request.
  if (description !== null && description !== known)
    await brondalInvoke('connection.editClientDescription', { clientId, description })
}

async function move({ node, get }: ActionCall, channelId: string | null) {
  const clientIds = get().resolveMoveClientIds(node)
  // The target must be a channel id in the tree's form, beginning with ch-. A null own channel or
  // an empty list of clients ends here, before anything is moved.
  if (clientIds.length === 0 || !channelId?.startsWith('ch-')) throw new NotAvailable('Verschieben')
  await get().moveClientsToChannel(clientIds, channelId)
}

/**
 * Clients without settings of their own get the defaults, so callers need not check for undefined.
 */
const audioOf = ({ get }: ActionCall, clientId: number) => get().clientAudio[clientId] ?? DEFAULT_CLIENT_AUDIO

function toggleLocalMute(call: ActionCall) {
  const { node, get } = call
  const clientId = clientIdOf(node)
  if (!clientId) return
  const { muted } = audioOf(call, clientId)
  // The unique id goes along because client ids last only for a connection, while the setting is
  // kept for the person.
  get().setClientLocalAudio(clientId, { muted: !muted }, treeClientUniqueId(node) ?? undefined)
  // Here muted is still the value from before the switch, so true means that the client can be
  // heard again.
  get().pushLocalEvent(`${treeClientNickname(node)} ${muted ? 'nicht mehr stumm' : 'lokal stumm geschaltet'}`)
}

async function changeLatency(call: ActionCall) {
  const { node, get } = call
  const clientId = clientIdOf(node)
  if (!clientId) return
  const answer = await promptOnActiveTab({
    title: 'Wiedergabe-Latenz',
    label: 'Wiedergabe-Latenz in ms (80–400):',
    type: 'number',
    initialValue: String(audioOf(call, clientId).latencyMs),
  })
  if (answer === null) return
  // Empty text, letters and 0 all turn into 0 or NaN and so become the default; other numbers are
  // then clamped. "abc" gives the default, "200" goes to the clamp as 200.
  const latencyMs = clampLatencyMs(Number(answer) || DEFAULT_CLIENT_AUDIO.latencyMs)
  get().setClientLocalAudio(clientId, { latencyMs }, treeClientUniqueId(node) ?? undefined)
}

async function editPermissions(
  { node, get }: ActionCall,
  label: string,
  subject: { tab: 'client' | 'client-channel'; channelId?: number },
) {
  const clientId = clientIdOr(node, label)
  // The connection's id goes along because the editor is a window of its own, and the client id
  // counts only on that server.
  await brondalInvoke('app.openPermissionEditorWindow', { ...subject, clientId, ...activeConnection(get) })
}

async function complain(call: ActionCall) {
  // Complaints name their target by database id, which the tree node is not asked for, hence the
  // lookup before the form opens.
  const targetDatabaseId = await databaseIdOf(call, 'Beschwerde')
  call
    .get()
    .setAdminTool({ mode: 'complaintForm', targetDatabaseId, targetName: treeClientNickname(call.node) })
}

async function databaseIdOf({ node, onThisTab }: ActionCall, label: string): Promise<number> {
  // The catch sits inside onThisTab on purpose: a failed request becomes null and then
  // NotAvailable, while a change of tab still ends the action in its own way. A missing client id
  // throws before any request is sent.
  const info = await onThisTab(userInfoOf(clientIdOr(node, label)).catch(() => null))
  // A database id of 0 counts as missing too, so callers get a usable id or an error.
  if (!info?.databaseId) throw new NotAvailable(label)
  return info.databaseId
}
