import { PERMISSION_NAMES, permissionId } from '../permission-ids.ts'
import { mustBeAbleToSee } from '../world/administrators.ts'
import { sentenceOn } from '../world/permission-sentences.ts'
import type { Commands } from './command.ts'

/** The last permission under each heading of the permission editor, in the order of the headings. */
const LAST_OF_HEADING = [
  '',
  'b_serverinstance_permission_find',
  'b_virtualserver_change_template',
  'b_serverinstance_stop',
  'b_virtualserver_select_godmode',
  'b_virtualserver_select_godmode',
  'b_virtualserver_custom_search',
  'b_virtualserver_permission_reset',
  'b_virtualserver_modify_music_bot_limit',
  'i_channel_needed_permission_modify_power',
  'b_virtualserver_channel_permission_list',
  'b_channel_create_modify_sidebar_mode',
  'b_channel_conversation_message_delete',
  'i_channel_needed_delete_power',
  'b_channel_ignore_description_view_power',
  'i_group_show_name_in_tree',
  'b_virtualserver_channelgroup_client_list',
  'b_virtualserver_channelgroup_create',
  'b_permission_modify_power_ignore',
  'b_virtualserver_channelgroup_delete',
  'i_playlist_song_needed_move_power',
  'b_virtualserver_client_permission_list',
  'i_client_ban_max_bantime',
  'i_video_max_camera_streams',
  'b_client_query_delete_own',
  'i_ft_max_bandwidth_upload',
]

export const permissionList: Commands = {
  permissionlist: ({ world, client, reply }) => {
    mustBeAbleToSee(world, client, 'b_serverinstance_permission_list')
    const headings = LAST_OF_HEADING.map((name) => ({ group_id_end: permissionId(name) }))
    const permissions = PERMISSION_NAMES.flatMap((name) => {
      const permdesc = sentenceOn(name)
      return permdesc ? { permid: permissionId(name), permname: name, permdesc } : []
    })
    reply([...headings, ...permissions], 'notifypermissionlist')
  },
}
