import type { Row, RowOut } from '@brondal/voice-link/command-text.ts'
import aboutPackage from '../../package.json' with { type: 'json' }
import { Refusal } from '../errors.ts'
import type { Properties } from '../records/properties.ts'
import { ChannelGroup, ServerGroup } from './default-groups.ts'
import { countPeople } from './head-count.ts'
import { hasAdministrator } from './people.ts'
import { mustHave } from './permissions.ts'
import { wholeNumber, wholeText } from './values.ts'
import type { Client, World } from './world.ts'

/** Each property with its first value and what the right to change it is called. */
const PROPERTIES: Record<string, [value: string | number, right: string]> = {
  virtualserver_name: ['Voice server', 'name'],
  virtualserver_name_phonetic: ['', 'name'],
  virtualserver_welcomemessage: ['Welcome! Whoever is in a channel with you hears you.', 'welcomemessage'],
  virtualserver_maxclients: [64, 'maxclients'],
  virtualserver_reserved_slots: [0, 'reserved_slots'],
  virtualserver_icon_id: [0, 'icon_id'],
  virtualserver_hostmessage: ['', 'hostmessage'],
  virtualserver_hostmessage_mode: [0, 'hostmessage'],
  virtualserver_hostbanner_gfx_url: ['', 'hostbanner'],
  virtualserver_hostbanner_url: ['', 'hostbanner'],
  virtualserver_hostbanner_gfx_interval: [0, 'hostbanner'],
  virtualserver_hostbanner_mode: [0, 'hostbanner'],
  virtualserver_hostbutton_tooltip: ['', 'hostbutton'],
  virtualserver_hostbutton_url: ['', 'hostbutton'],
  virtualserver_hostbutton_gfx_url: ['', 'hostbutton'],
  virtualserver_max_upload_total_bandwidth: [-1, 'ft_settings'],
  virtualserver_upload_quota: [-1, 'ft_quotas'],
  virtualserver_max_download_total_bandwidth: [-1, 'ft_settings'],
  virtualserver_download_quota: [-1, 'ft_quotas'],
  virtualserver_antiflood_points_tick_reduce: [25, 'antiflood'],
  virtualserver_antiflood_points_needed_command_block: [150, 'antiflood'],
  virtualserver_antiflood_points_needed_ip_block: [300, 'antiflood'],
  virtualserver_needed_identity_security_level: [8, 'needed_identity_security_level'],
  virtualserver_default_server_group: [ServerGroup.guest, 'default_servergroup'],
  virtualserver_default_channel_group: [ChannelGroup.guest, 'default_channelgroup'],
  virtualserver_default_channel_admin_group: [ChannelGroup.admin, 'default_channeladmingroup'],
  virtualserver_complain_autoban_count: [5, 'complain'],
  virtualserver_complain_autoban_time: [1200, 'complain'],
  virtualserver_complain_remove_time: [3600, 'complain'],
  virtualserver_min_clients_in_channel_before_forced_silence: [0, 'channel_forced_silence'],
  virtualserver_priority_speaker_dimm_modificator: [-18, 'priority_speaker_dimm_modificator'],
  virtualserver_channel_temp_delete_delay_default: [60, 'channel_temp_delete_delay_default'],
  virtualserver_weblist_enabled: [0, 'weblist'],
  virtualserver_log_client: [1, 'log_settings'],
  virtualserver_log_channel: [1, 'log_settings'],
  virtualserver_log_server: [1, 'log_settings'],
  virtualserver_log_query: [1, 'log_settings'],
  virtualserver_log_permissions: [1, 'log_settings'],
  virtualserver_log_filetransfer: [1, 'log_settings'],
}
/** In all channels: whatever anybody says goes over the wire encrypted. */
const ENCRYPTION_MODE = '2'
const readText = wholeText(1024)
const PLATFORMS: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'Linux',
  win32: 'Windows',
  darwin: 'macOS',
}

export function newServerProperties(): Properties {
  return Object.fromEntries(Object.entries(PROPERTIES).map(([key, [value]]) => [key, String(value)]))
}

export function readServerChanges(world: World, client: Client, row: Row): Properties {
  const { virtualserver_codec_encryption_mode: mode = ENCRYPTION_MODE } = row
  if (mode !== ENCRYPTION_MODE) throw new Refusal('alwaysEncrypted')
  const changes: Properties = {}
  for (const [key, [first, right]] of Object.entries(PROPERTIES)) {
    if (row[key] === undefined) continue
    const value = typeof first === 'string' ? readText(row[key], key) : readNumber(row[key])
    if (value === world.properties[key]) continue
    if (key === 'virtualserver_name' && value.trim() === '')
      throw new Refusal('invalidParameter', { extra: key })
    mustHave(world, client, `b_virtualserver_modify_${right}`)
    changes[key] = value
  }
  return changes
}

/** What everyone on the server may know about it. */
export function serverRow(world: World): RowOut {
  return {
    ...world.properties,
    virtualserver_codec_encryption_mode: ENCRYPTION_MODE,
    virtualserver_flag_password: world.passwordHash !== '',
    virtualserver_ask_for_privilegekey: !hasAdministrator(world),
    virtualserver_version: aboutPackage.version,
    virtualserver_platform: PLATFORMS[process.platform] ?? process.platform,
    virtualserver_uptime: Math.floor((performance.now() - world.startedAt) / 1000),
    virtualserver_clientsonline: countPeople(world.clients.values()),
    virtualserver_channelsonline: world.channels.size,
  }
}

/** Whole, but for the dimming of other speakers, which has decimals. */
function readNumber(text: string): string {
  return /^-?\d{1,6}\.\d{1,4}$/.test(text) ? text : String(wholeNumber(text, -1_000_000_000_000))
}
