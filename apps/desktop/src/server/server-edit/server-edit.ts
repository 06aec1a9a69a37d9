import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { EditableServerProperties, EditServerRequest } from '@brondal/shared/server-edit/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId, errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseFloatValue, parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const REMOVES_PASSWORD = '-'

/** Null without a connection. */
export function getEditableServerProperties({ model }: Session): EditableServerProperties | null {
  if (model.state !== 'connected') return null
  const { serverProperties, serverInfo } = model
  return readEditableProperties({ virtualserver_name: serverInfo?.name ?? '', ...serverProperties })
}

export async function editServer({ service }: Session, changes: EditServerRequest): Promise<void> {
  const client = service.requireConnectedClient()
  if (changes.virtualserver_name?.trim() === '') throw new Failure('serverEdit.nameMissing')
  const { virtualserver_password: password, ...others } = changes
  const properties = toProtocolValues(others)
  // Nobody sees the old one, so an empty field says nothing about it.
  const newPassword = password && { virtualserver_password: password === REMOVES_PASSWORD ? '' : password }
  const values = { ...properties, ...newPassword }
  if (Object.keys(values).length === 0) throw new Failure('serverEdit.nothingToSave')
  try {
    await client.execCommand('serveredit', values)
  } catch (error) {
    explainTooLong(error)
    const id = commandErrorId(error)
    throw id ? new Failure('serverEdit.failed', { id, reason: errorMessage(error) }) : error
  }
  service.applyServerPropertyPatch(properties)
  service.pushEvent(t('serverEdit.saved'), 'info')
}

/** Tells people which text is too long for the server, and how long it may be. */
function explainTooLong(cause: unknown): void {
  const [, property = '', limit] = /^(\w+)=(\d+)$/.exec(String(Object(cause).extraMsg)) ?? []
  const field = TEXTS.get(property)
  if (field) throw new Failure('channelEdit.tooLong', { field: t(field), limit }, { cause })
}

const TEXTS = new Map<string, TextKey>([
  ['virtualserver_name', 'serverEdit.field.serverName'],
  ['virtualserver_name_phonetic', 'serverEdit.field.phoneticName'],
  ['virtualserver_welcomemessage', 'serverEdit.field.welcomeMessage'],
  ['virtualserver_hostmessage', 'serverEdit.section.hostMessage'],
])

/** What holds for a property that the server has not told. */
const DEFAULTS: EditableServerProperties = {
  virtualserver_name: '',
  virtualserver_password: '',
  virtualserver_maxclients: 32,
  virtualserver_reserved_slots: 0,
  virtualserver_icon_id: 0,
  virtualserver_unique_identifier: '',
  virtualserver_welcomemessage: '',
  virtualserver_hostmessage: '',
  virtualserver_hostmessage_mode: 0,
  virtualserver_hostbanner_gfx_url: '',
  virtualserver_hostbanner_url: '',
  virtualserver_hostbanner_gfx_interval: 0,
  virtualserver_hostbanner_mode: 0,
  virtualserver_hostbutton_tooltip: '',
  virtualserver_hostbutton_url: '',
  virtualserver_hostbutton_gfx_url: '',
  virtualserver_max_upload_total_bandwidth: -1,
  virtualserver_upload_quota: -1,
  virtualserver_max_download_total_bandwidth: -1,
  virtualserver_download_quota: -1,
  virtualserver_antiflood_points_tick_reduce: 25,
  virtualserver_antiflood_points_needed_command_block: 150,
  virtualserver_antiflood_points_needed_ip_block: 300,
  virtualserver_needed_identity_security_level: 8,
  virtualserver_codec_encryption_mode: 0,
  virtualserver_default_server_group: 0,
  virtualserver_default_channel_group: 0,
  virtualserver_default_channel_admin_group: 0,
  virtualserver_complain_autoban_count: 0,
  virtualserver_complain_autoban_time: 0,
  virtualserver_complain_remove_time: 0,
  virtualserver_min_clients_in_channel_before_forced_silence: 0,
  virtualserver_priority_speaker_dimm_modificator: -18,
  virtualserver_channel_temp_delete_delay_default: 60,
  virtualserver_name_phonetic: '',
  virtualserver_weblist_enabled: false,
  virtualserver_log_client: true,
  virtualserver_log_channel: true,
  virtualserver_log_server: true,
  virtualserver_log_query: true,
  virtualserver_log_permissions: true,
  virtualserver_log_filetransfer: true,
}

function readEditableProperties(row: NotifyRow): EditableServerProperties {
  const read = Object.entries(DEFAULTS).map(([key, fallback]) => [key, readLike(fallback, row[key])])
  return {
    ...(Object.fromEntries(read) as EditableServerProperties),
    virtualserver_password: '',
    virtualserver_flag_password: row.virtualserver_flag_password === '1',
    virtualserver_icon_id: parseUnsignedIconId(row.virtualserver_icon_id),
    virtualserver_priority_speaker_dimm_modificator: parseFloatValue(
      row.virtualserver_priority_speaker_dimm_modificator,
      DEFAULTS.virtualserver_priority_speaker_dimm_modificator,
    ),
  }
}

/** What is on unless the server says otherwise is off only for '0', and the other way round. */
function readLike<Value extends string | number | boolean>(fallback: Value, sent: string | undefined) {
  if (typeof fallback === 'number') return parseInteger(sent, fallback)
  if (typeof fallback === 'boolean') return fallback ? sent !== '0' : sent === '1'
  return sent ?? fallback
}

function toProtocolValues({
  virtualserver_unique_identifier: _fixed,
  virtualserver_flag_password: _told,
  ...changes
}: EditServerRequest): NotifyRow {
  const values = Object.entries(changes).flatMap(([key, value]) => {
    if (value === undefined) return []
    if (key === 'virtualserver_icon_id') return [[key, String(Number(value) >>> 0)]]
    return [[key, String(typeof value === 'boolean' ? Number(value) : value)]]
  })
  return Object.fromEntries(values)
}
