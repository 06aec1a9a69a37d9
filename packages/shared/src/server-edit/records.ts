import { z } from 'zod'
import { tabOfDialog } from '../messages/fields.ts'

/** Named as the server names them, so that a change travels under the same key. */
export const EditableServerPropertiesSchema = z.object({
  virtualserver_name: z.string(),
  /** Empty when read: the server keeps its password to itself. A lone "-" removes it. */
  virtualserver_password: z.string().optional(),
  /** Whether there is one. It follows from the password, so a change of it says nothing. */
  virtualserver_flag_password: z.boolean().optional(),
  virtualserver_maxclients: z.number(),
  virtualserver_reserved_slots: z.number(),
  virtualserver_icon_id: z.number(),
  virtualserver_unique_identifier: z.string(),
  virtualserver_welcomemessage: z.string(),
  virtualserver_hostmessage: z.string(),
  virtualserver_hostmessage_mode: z.number(),
  virtualserver_hostbanner_gfx_url: z.string(),
  virtualserver_hostbanner_url: z.string(),
  virtualserver_hostbanner_gfx_interval: z.number(),
  virtualserver_hostbanner_mode: z.number(),
  virtualserver_hostbutton_tooltip: z.string(),
  virtualserver_hostbutton_url: z.string(),
  virtualserver_hostbutton_gfx_url: z.string(),
  virtualserver_max_upload_total_bandwidth: z.number(),
  virtualserver_upload_quota: z.number(),
  virtualserver_max_download_total_bandwidth: z.number(),
  virtualserver_download_quota: z.number(),
  virtualserver_antiflood_points_tick_reduce: z.number(),
  virtualserver_antiflood_points_needed_command_block: z.number(),
  virtualserver_antiflood_points_needed_ip_block: z.number(),
  virtualserver_needed_identity_security_level: z.number(),
  virtualserver_codec_encryption_mode: z.number(),
  virtualserver_default_server_group: z.number(),
  virtualserver_default_channel_group: z.number(),
  virtualserver_default_channel_admin_group: z.number(),
  virtualserver_complain_autoban_count: z.number(),
  virtualserver_complain_autoban_time: z.number(),
  virtualserver_complain_remove_time: z.number(),
  virtualserver_min_clients_in_channel_before_forced_silence: z.number(),
  virtualserver_priority_speaker_dimm_modificator: z.number(),
  virtualserver_channel_temp_delete_delay_default: z.number(),
  virtualserver_name_phonetic: z.string(),
  virtualserver_weblist_enabled: z.boolean(),
  virtualserver_log_client: z.boolean(),
  virtualserver_log_channel: z.boolean(),
  virtualserver_log_server: z.boolean(),
  virtualserver_log_query: z.boolean(),
  virtualserver_log_permissions: z.boolean(),
  virtualserver_log_filetransfer: z.boolean(),
})
export type EditableServerProperties = z.infer<typeof EditableServerPropertiesSchema>

/** Only what people changed; the rest stays as it is on the server. */
export const EditServerRequestSchema = EditableServerPropertiesSchema.partial()
export type EditServerRequest = z.infer<typeof EditServerRequestSchema>

export const OpenServerEditWindowSchema = z.object({ connectionId: tabOfDialog })
