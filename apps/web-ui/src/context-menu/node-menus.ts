import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { ContextMenuItem } from '@brondal/shared/context-menu/records.ts'
import { getContact } from '../contacts/contacts.ts'
import { entry, sep } from '../menus/entries.ts'
import { useClientStore } from '../store/client-store.ts'
import { isOwnClient, parseClientNumericId, treeClientUniqueId } from '../store/walk-tree.ts'

const MOVE_ICON = 'move_client_to_own_channel'

/** The menu of a row. What needs the server is there, but disabled, as long as there is no connection. */
export function buildTreeContextMenu(node: TreeNode, connectionState: ConnectionState): ContextMenuItem[] {
  const enabled = connectionState === 'connected'
  switch (node.type) {
    case 'server':
      return serverMenu({ enabled })
    case 'channel':
      return channelMenu({ enabled })
    case 'bot':
      return botMenu(node, { enabled })
    case 'user':
      return userMenu(node, { enabled })
    case 'spacer':
      return []
  }
}

/** Whether people are connected, as a field of each entry that asks for it. */
type Connected = { enabled: boolean }

function serverMenu(connected: Connected): ContextMenuItem[] {
  return [
    entry('server.info', 'context.server.connectionInfo', 'server_log', connected),
    entry('server.invite', 'context.server.invite', 'invite_buddy', connected),
    sep,
    entry('server.edit', 'context.server.edit', 'virtualserver_edit', connected),
    entry('server.banList', 'context.server.banList', 'ban_client', connected),
    entry(
      'server.temporaryPasswords',
      'context.server.temporaryPasswords',
      'temp_server_password',
      connected,
    ),
    entry('server.clientDbList', 'context.server.allClients', 'permission_client', connected),
    entry('server.privilegeKeys', 'context.server.privilegeKeys', 'permission_server_groups', connected),
    entry('server.usePrivilegeKey', 'context.server.usePrivilegeKey', 'permission_server_groups', connected),
    sep,
    entry('server.viewIcons', 'context.server.viewIcons', 'iconviewer', connected),
    entry('server.copyUid', 'context.server.copyUid', 'copy', connected),
    sep,
    entry('server.collapseAll', 'context.server.collapseAll', 'channel_collapse_all', connected),
    entry('server.expandAll', 'context.server.expandAll', 'channel_expand_all', connected),
  ]
}

function channelMenu(connected: Connected): ContextMenuItem[] {
  return [
    entry('channel.join', 'context.channel.join', 'channel_switch', connected),
    entry('channel.files', 'context.channel.files', 'filetransfer', connected),
    sep,
    entry('channel.info', 'context.channel.info', 'about', connected),
    entry('channel.copyName', 'context.channel.copyName', 'copy'),
    entry('channel.invite', 'context.channel.invite', 'invite_buddy', connected),
    entry('channel.whisper', 'context.channel.whisper', 'whisper', connected),
    sep,
    entry('channel.subscribe', 'context.channel.subscribe', undefined, connected),
    entry('channel.unsubscribe', 'context.channel.unsubscribe', undefined, connected),
    sep,
    entry('channel.create', 'context.channel.create', 'channel_create', connected),
    entry('channel.createSub', 'context.channel.createSub', 'channel_create', connected),
    entry('channel.edit', 'context.channel.edit', 'channel_edit', connected),
    entry('channel.editDescription', 'context.channel.editDescription', 'edit', connected),
    entry('channel.delete', 'context.channel.delete', 'channel_delete', connected),
    sep,
    entry('channel.createBot', 'context.channel.createBot', 'add', connected),
  ]
}

/** The menu of the tree beside its rows. */
export function buildTreeBackgroundContextMenu(connectionState: ConnectionState): ContextMenuItem[] {
  const connected = { enabled: connectionState === 'connected' }
  return [
    entry('channel.create', 'context.tree.createChannel', 'channel_create', connected),
    entry('server.expandAll', 'context.tree.expandAll', 'channel_expand_all', connected),
    entry('server.collapseAll', 'context.tree.collapseAll', 'channel_collapse_all', connected),
  ]
}

function botMenu(bot: TreeNode, connected: Connected): ContextMenuItem[] {
  return [
    entry('bot.infoMenu', 'context.bot.infoMenu', 'about', {
      ...connected,
      submenu: [
        entry('bot.info', 'context.bot.info', 'about', connected),
        entry('bot.connectionInfo', 'context.bot.connectionInfo', 'server_log', connected),
      ],
    }),
    entry('bot.description', 'context.bot.description', 'edit', connected),
    entry('bot.copy', 'context.bot.copy', 'copy', {
      submenu: [
        entry('bot.copyNickname', 'context.bot.copyNickname', 'copy'),
        entry('bot.copyUid', 'context.bot.copyUid', 'copy', { enabled: hasUniqueId(bot) }),
      ],
    }),
    sep,
    entry('bot.move', 'context.bot.move', MOVE_ICON, {
      ...connected,
      submenu: [
        entry('bot.moveOwnChannel', 'context.bot.moveOwnChannel', MOVE_ICON, connected),
        entry('bot.moveTo', 'context.bot.moveTo', MOVE_ICON, {
          ...connected,
          submenu: [entry('bot.moveTo.none', 'context.bot.noChannels', undefined, { enabled: false })],
        }),
      ],
    }),
    entry('bot.kickChannel', 'context.bot.kickChannel', 'kick_channel', connected),
    sep,
    entry('bot.volume', 'context.bot.volume', 'volume', connected),
  ]
}

function userMenu(user: TreeNode, connected: Connected): ContextMenuItem[] {
  const isOther = !isOwnClient(user)
  const others = (...items: ContextMenuItem[]) => (isOther ? items : [])
  return [
    entry('user.chat', 'context.user.chat', 'change_nickname', connected),
    entry('user.infoMenu', 'context.user.infoMenu', 'about', {
      ...connected,
      submenu: [
        entry('user.info', 'context.user.info', 'about', connected),
        entry('user.connectionInfo', 'context.user.connectionInfo', 'server_log', connected),
      ],
    }),
    ...others(
      entry('user.complain', 'context.user.complain', 'send_complaint', connected),
      entry('user.offlineMessage', 'context.user.offlineMessage', 'offline_messages', {
        enabled: connected.enabled && hasUniqueId(user),
      }),
      entry('user.permissionOverview', 'context.user.permissionOverview', 'permission_overview', connected),
    ),
    ...(isOther
      ? []
      : [entry('user.changeNickname', 'context.user.changeNickname', 'change_nickname', connected)]),
    sep,
    ...others(
      entry('user.poke', 'context.user.poke', 'poke', connected),
      entry('user.whisper', 'context.user.whisper', 'whisper', connected),
    ),
    entry('user.description', 'context.user.description', 'edit', connected),
    copyMenu(user),
    sep,
    ...clientAssignmentEntries(connected.enabled),
    ...others(
      sep,
      entry('user.move', 'context.user.move', MOVE_ICON, {
        ...connected,
        submenu: [
          entry('user.moveOwnChannel', 'context.user.moveOwnChannel', MOVE_ICON, connected),
          entry('user.moveTo', 'context.user.moveTo', MOVE_ICON, {
            ...connected,
            submenu: [entry('user.moveTo.none', 'context.user.noChannels', undefined, { enabled: false })],
          }),
        ],
      }),
      entry('user.moderation', 'context.user.moderation', 'kick_server', {
        ...connected,
        submenu: [
          user.flags?.includes('is-talker')
            ? entry('user.talkPowerRevoke', 'context.user.revokeTalkPower', 'talk_power_revoke', connected)
            : entry('user.talkPowerGrant', 'context.user.grantTalkPower', 'talk_power_grant', connected),
          entry('user.kickChannel', 'context.user.kickChannel', 'kick_channel', connected),
          entry('user.kickServer', 'context.user.kickServer', 'kick_server', connected),
          entry('user.ban', 'context.user.ban', 'ban_client', connected),
        ],
      }),
      sep,
      ...contactEntries(user, connected),
      sep,
      entry('user.audio', 'context.user.audio', 'volume', {
        ...connected,
        submenu: [
          entry('user.volume', 'context.user.volume', 'volume', connected),
          entry('user.latency', 'context.user.latency', undefined, connected),
          entry('user.mute', 'context.user.muteLocal', 'input_muted_local', {
            ...connected,
            type: 'checkbox',
            checked: isLocallyMuted(user),
          }),
        ],
      }),
    ),
  ]
}

/** Groups and permissions of somebody. The lists of groups are filled in before the menu is shown. */
function clientAssignmentEntries(enabled: boolean): ContextMenuItem[] {
  const connected = { enabled }
  return [
    entry('user.serverGroup', 'context.user.serverGroup', 'permission_server_groups', {
      ...connected,
      submenu: [
        entry(
          'user.serverGroup.dialog',
          'context.user.serverGroupDialog',
          'permission_server_groups',
          connected,
        ),
      ],
    }),
    entry('user.channelGroup', 'context.user.channelGroup', 'permission_channel', {
      ...connected,
      submenu: [
        entry('user.channelGroup.set.none', 'context.user.noGroupsLoaded', undefined, { enabled: false }),
      ],
    }),
    entry('user.permissions', 'context.user.permissions', 'permission_client', {
      ...connected,
      submenu: [
        entry('user.permissions.client', 'context.user.clientPermissions', 'permission_client', connected),
        entry(
          'user.permissions.channel',
          'context.user.clientChannelPermissions',
          'permission_client',
          connected,
        ),
      ],
    }),
  ]
}

/** The menu of somebody who is known from the chat only. */
export function buildOfflineClientContextMenu(
  node: TreeNode,
  { connected, banIdsForUid, isSure }: { connected: boolean; banIdsForUid: number[]; isSure: boolean },
): ContextMenuItem[] {
  const isKnown = { enabled: hasUniqueId(node) }
  const isMeant = { enabled: isKnown.enabled && isSure }
  return [
    entry('user.chat', 'context.user.chat', 'change_nickname', isKnown),
    copyMenu(node, isMeant),
    sep,
    entry('user.ban', 'context.user.ban', 'ban_client', { enabled: connected && isMeant.enabled }),
    ...(connected && isMeant.enabled && banIdsForUid.length > 0
      ? [entry('user.unban', 'context.user.unban', 'ban_list')]
      : []),
    sep,
    ...contactEntries(node, isMeant),
  ]
}

function copyMenu(user: TreeNode, withId = { enabled: hasUniqueId(user) }): ContextMenuItem {
  return entry('user.copy', 'context.user.copy', 'copy', {
    submenu: [
      entry('user.copyNickname', 'context.user.copyNickname', 'copy'),
      entry('user.copyUid', 'context.user.copyUid', 'copy', withId),
    ],
  })
}

function contactEntries(user: TreeNode, more: { enabled: boolean }): ContextMenuItem[] {
  const status = getContact(treeClientUniqueId(user))?.status
  return [
    status === 'friend'
      ? entry('user.friend', 'context.user.removeFriend', 'remove_friend', more)
      : entry('user.friend', 'context.user.addFriend', 'add_friend', more),
    status === 'blocked'
      ? entry('user.block', 'context.user.unblock', 'remove_foe', more)
      : entry('user.block', 'context.user.block', 'add_foe', more),
    entry('user.contacts', 'context.user.contacts', 'contact'),
  ]
}

const hasUniqueId = (node: TreeNode) => treeClientUniqueId(node) !== null

function isLocallyMuted({ id }: TreeNode): boolean {
  return useClientStore.getState().clientAudio[parseClientNumericId(id) ?? 0]?.muted ?? false
}
