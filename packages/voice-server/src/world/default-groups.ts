import { record } from '@brondal/serving/records/record.ts'
import { binds, isForShow, PERMISSION_NAMES } from '../permission-ids.ts'
import type { Group } from '../records/group.ts'
import { permissionsFrom } from './permissions.ts'

/** What everybody may show. */
export const VIDEO = { b_video_screen: 1, b_video_camera: 1, i_video_max_kbps: 6000 }

const EVERYONE = {
  b_virtualserver_info_view: 1,
  b_virtualserver_connectioninfo_view: 1,
  b_virtualserver_channel_list: 1,
  b_virtualserver_client_list: 1,
  b_virtualserver_servergroup_list: 1,
  b_virtualserver_channelgroup_list: 1,
  b_virtualserver_token_use: 1,
  b_serverinstance_permission_list: 1,
  b_channel_info_view: 1,
  b_channel_join_permanent: 1,
  b_channel_join_semi_permanent: 1,
  b_channel_join_temporary: 1,
  b_channel_create_child: 1,
  b_channel_create_temporary: 1,
  b_channel_create_with_topic: 1,
  b_channel_create_with_description: 1,
  b_channel_create_with_password: 1,
  b_channel_create_with_maxclients: 1,
  b_client_info_view: 1,
  b_client_server_textmessage_send: 1,
  b_client_channel_textmessage_send: 1,
  b_client_request_talker: 1,
  b_client_use_channel_commander: 1,
  b_client_modify_own_description: 1,
  b_client_offline_textmessage_send: 1,
  b_client_permissionoverview_own: 1,
  b_client_complain_delete_own: 1,
  i_client_complain_power: 25,
  i_client_private_textmessage_power: 25,
  i_client_poke_power: 25,
  i_client_whisper_power: 25,
  i_client_max_avatar_filesize: 204_800,
  i_ft_file_browse_power: 25,
  i_ft_file_download_power: 25,
  i_ft_file_upload_power: 25,
  i_ft_directory_create_power: 25,
  i_client_music_play_power: 25,
  i_playlist_view_power: 25,
  i_playlist_song_add_power: 25,
  ...VIDEO,
}

const CHANNEL_OPERATOR = {
  i_client_talk_power: 50,
  i_client_kick_from_channel_power: 50,
  b_client_set_flag_talker: 1,
  b_channel_modify_topic: 1,
  b_channel_modify_description: 1,
  i_icon_id: 200,
}

const CHANNEL_ADMIN = {
  ...CHANNEL_OPERATOR,
  b_channel_modify_name: 1,
  b_channel_modify_password: 1,
  b_channel_modify_codec: 1,
  b_channel_modify_codec_quality: 1,
  b_channel_modify_maxclients: 1,
  b_channel_modify_maxfamilyclients: 1,
  b_channel_modify_needed_talk_power: 1,
  b_channel_delete_temporary: 1,
  b_channel_conversation_message_delete: 1,
  i_channel_modify_power: 50,
  i_channel_delete_power: 50,
  i_channel_permission_modify_power: 50,
  i_ft_file_delete_power: 50,
  i_ft_file_rename_power: 50,
  i_icon_id: 100,
}

export const GroupType = { template: 0, normal: 1, query: 2 } as const
export const ServerGroup = { admin: 1, member: 2, guest: 3 } as const
export const ChannelGroup = { admin: 1, operator: 2, guest: 3 } as const

export function defaultServerGroups(): Map<number, Group> {
  return groups([
    [ServerGroup.admin, 'Server Admin', administratorPermissions()],
    [
      ServerGroup.member,
      'Member',
      { ...EVERYONE, b_channel_create_semi_permanent: 1, i_client_talk_power: 10 },
    ],
    [ServerGroup.guest, 'Guest', EVERYONE],
  ])
}

export function defaultChannelGroups(): Map<number, Group> {
  return groups([
    [ChannelGroup.admin, 'Channel Admin', CHANNEL_ADMIN],
    [ChannelGroup.operator, 'Operator', CHANNEL_OPERATOR],
    [ChannelGroup.guest, 'Guest', {}],
  ])
}

function groups(list: [number, string, Record<string, number>][]): Map<number, Group> {
  return new Map(
    list.map(([id, name, values]) => [
      id,
      record({ id, name, type: GroupType.normal, permissions: permissionsFrom(values) }),
    ]),
  )
}

/** Everything, save what only binds its holder, what makes others quiet, and what protects channels and files. */
function administratorPermissions(): Record<string, number> {
  const limits = /_max_|_maxquality|_limit|_quota_|_delay$|history_length/
  const protection = /^i_(client_needed_(kick|ban|move|permission_modify)|server_group_needed)_/
  const values: Record<string, number> = {}
  for (const name of PERMISSION_NAMES) {
    if (isForShow(name) || binds(name) || name === 'b_client_is_priority_speaker') continue
    if (name.startsWith('b_')) values[name] = 1
    else if (limits.test(name)) values[name] = -1
    else if (!name.includes('_needed_') || protection.test(name)) values[name] = 75
  }
  return {
    ...values,
    // Not even an administrator's identity may fill the server.
    i_client_max_clones_uid: 8,
    i_icon_id: 300,
  }
}
