/*
 * Decides by name and tab alone whether a permission is left out. The rules build on each other:
 * the channel tab leaves out all that the channel group tab does, and more.
 */
import type { PermissionEditorTab } from '@brondal/shared/permissions/records.ts'

/** Permissions that do nothing where they would be given. The editor leaves them out unless people want all. */
export function isSenselessPermission(name: string, tab: PermissionEditorTab): boolean {
  if (tab === 'groups-server') return name === 'b_channel_group_inheritance_end'
  if (tab === 'groups-channel') return isSenselessChannelGroup(name)
  // On the remaining tabs nothing is left out.
  return tab === 'channel' && isSenselessChannel(name)
}

const SERVER_WIDE_BEGINNINGS = [
  'b_serverinstance_',
  'b_virtualserver_',
  'i_playlist',
  'i_client_music',
  'b_client_music',
  'i_server_group',
  'b_client_complain',
  'b_client_ban',
  'b_client_query',
]

/**
 * These are compared as whole names, unlike the beginnings above.
 */
const SERVER_WIDE = [
  'b_serverquery_login',
  'b_playlist_create',
  'i_max_icon_filesize',
  'i_max_playlist_size',
  'i_max_playlists',
  'i_client_kick_from_server_power',
  'i_client_needed_kick_from_server_power',
  'i_client_ban_power',
  'i_client_needed_ban_power',
  'i_client_ban_max_bantime',
  'b_client_server_textmessage_send',
  'b_client_create_modify_serverquery_login',
  'b_client_delete_dbproperties',
  'b_client_modify_dbproperties',
]

function isSenselessChannelGroup(name: string): boolean {
  // Has to come first, since the beginning `b_virtualserver_` would catch this name too.
  if (name === 'b_virtualserver_channel_permission_list') return false
  return SERVER_WIDE.includes(name) || SERVER_WIDE_BEGINNINGS.some((beginning) => name.startsWith(beginning))
}

const ABOUT_PEOPLE = [
  'b_icon_manage',
  'b_client_use_priority_speaker',
  'b_channel_ignore_description_view_power',
]

/** A channel itself can only ask something of people. */
function isSenselessChannel(name: string): boolean {
  // A power is left out unless it is a needed one: `i_channel_join_power` goes,
  // `i_channel_needed_join_power` stays.
  return (
    isSenselessChannelGroup(name) ||
    /_channel_create|_client|_group|^b_channel_/.test(name) ||
    (name.includes('_power') && !name.includes('_needed_')) ||
    ABOUT_PEOPLE.includes(name)
  )
}
