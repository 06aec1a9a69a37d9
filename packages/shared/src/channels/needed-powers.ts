import type { ChannelNeededPowers } from '../channel-edit/records.ts'
import type { PermissionName } from '../permissions/names.ts'

/** What a client needs for actions on a channel, each with the permission that the server keeps it in. */
export const NEEDED_POWER_PERMISSIONS = {
  join: 'i_channel_needed_join_power',
  view: 'i_channel_needed_view_power',
  subscribe: 'i_channel_needed_subscribe_power',
  descriptionView: 'i_channel_needed_description_view_power',
  modify: 'i_channel_needed_modify_power',
  delete: 'i_channel_needed_delete_power',
  browse: 'i_ft_needed_file_browse_power',
  upload: 'i_ft_needed_file_upload_power',
  download: 'i_ft_needed_file_download_power',
  rename: 'i_ft_needed_file_rename_power',
  directoryCreate: 'i_ft_needed_directory_create_power',
} as const satisfies Record<keyof ChannelNeededPowers, PermissionName>

export type NeededPower = keyof ChannelNeededPowers
export const NEEDED_POWERS = Object.keys(NEEDED_POWER_PERMISSIONS) as NeededPower[]

/** 0 asks for nothing. */
export const EMPTY_NEEDED_POWERS = Object.fromEntries(
  NEEDED_POWERS.map((power) => [power, 0]),
) as ChannelNeededPowers
