/*
 * Describes which properties of a server can be edited, by which kind of input, and in which
 * category and section they appear. It is plain data: `ServerEditDialog` walks through the
 * categories and sections, and `ServerFieldInput` picks the input by `kind`. The types tie each
 * kind to properties with a fitting value, so a checkbox for a number does not compile. To add a
 * field, put it into a section; labels are keys of translations, not texts.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { PermissionGroupTarget } from '@brondal/shared/permissions/records.ts'
import type { EditableServerProperties } from '@brondal/shared/server-edit/records.ts'

/**
 * Optional properties would include undefined, which does not extend string, number or boolean.
 * Without `Required` they would be missing from `KeyOf`.
 */
type Properties = Required<EditableServerProperties>
/**
 * The keys of all properties whose value fits `Value`. Others are mapped to never, which vanishes
 * when the mapped type is read by its keys: `KeyOf<boolean>` has `virtualserver_weblist_enabled`
 * but not `virtualserver_name`.
 */
type KeyOf<Value> = {
  [Key in keyof Properties]: Properties[Key] extends Value ? Key : never
}[keyof Properties]

/** One property of the server, and how people change it. */
export type ServerField =
  | { kind: 'text' | 'lines' | 'password'; key: KeyOf<string>; label: TextKey }
  | { kind: 'check'; key: KeyOf<boolean>; label: TextKey }
  | ({ kind: 'number'; key: KeyOf<number>; label: TextKey } & NumberRules)
  | { kind: 'choice'; key: KeyOf<number>; label: TextKey; choices: Choice[] }
  | { kind: 'group'; key: KeyOf<number>; label: TextKey; target: PermissionGroupTarget }
  | { kind: 'icon'; key: KeyOf<number>; label: TextKey }

/** `min` bounds the arrows of the field alone: servers may give a meaning to lower numbers. */
type NumberRules = { min?: number; hasFraction?: boolean }
/**
 * The number is what is sent to the server, and the label is what people read for it.
 */
type Choice = [value: number, label: TextKey]
/**
 * Needs at least one field, as the dialog uses the key of the first to tell sections apart.
 * Without a title it is drawn plain, with no legend.
 */
type Section = { title?: TextKey; fields: ServerField[] }

/**
 * The helpers below save repeating `kind` and the names of the parts. Kinds that occur once or
 * twice are written out instead.
 */
const text = (key: KeyOf<string>, label: TextKey): ServerField => ({ kind: 'text', key, label })
const check = (key: KeyOf<boolean>, label: TextKey): ServerField => ({ kind: 'check', key, label })
/**
 * Spreading undefined adds nothing, so a field without rules has neither `min` nor `hasFraction`.
 */
const number = (key: KeyOf<number>, label: TextKey, rules?: NumberRules): ServerField => ({
  kind: 'number',
  key,
  label,
  ...rules,
})
/**
 * The choices are shown in the order in which they are passed.
 */
const choice = (key: KeyOf<number>, label: TextKey, ...choices: Choice[]): ServerField => ({
  kind: 'choice',
  key,
  label,
  choices,
})
/**
 * `target` has to match the property: the ids of server groups and channel groups are looked up in
 * separate lists.
 */
const group = (key: KeyOf<number>, label: TextKey, target: PermissionGroupTarget): ServerField => ({
  kind: 'group',
  key,
  label,
  target,
})

/**
 * The name has a section of its own because the dialog puts the panel with the server's nicknames
 * right after the section that starts with `virtualserver_name`. Another field placed before it
 * would make that panel disappear.
 */
const general: Section[] = [
  { fields: [text('virtualserver_name', 'serverEdit.field.serverName')] },
  {
    fields: [
      { kind: 'password', key: 'virtualserver_password', label: 'serverEdit.field.password' },
      number('virtualserver_maxclients', 'serverEdit.field.maxClients', { min: 1 }),
      number('virtualserver_reserved_slots', 'serverEdit.field.reservedSlots', { min: 0 }),
      { kind: 'icon', key: 'virtualserver_icon_id', label: 'serverEdit.field.icon' },
    ],
  },
  {
    fields: [
      { kind: 'lines', key: 'virtualserver_welcomemessage', label: 'serverEdit.field.welcomeMessage' },
    ],
  },
]

/**
 * Two fields share the label for a URL. That does no harm, as fields are told apart by key, and
 * the title of the section tells people which one they see.
 */
const host: Section[] = [
  {
    title: 'serverEdit.section.hostMessage',
    fields: [
      text('virtualserver_hostmessage', 'serverEdit.field.message'),
      choice(
        'virtualserver_hostmessage_mode',
        'serverEdit.field.mode',
        [0, 'serverEdit.hostMessageMode.none'],
        [1, 'serverEdit.hostMessageMode.log'],
        [2, 'serverEdit.hostMessageMode.modal'],
        [3, 'serverEdit.hostMessageMode.modalQuit'],
      ),
    ],
  },
  {
    title: 'serverEdit.section.hostBanner',
    fields: [
      text('virtualserver_hostbanner_gfx_url', 'serverEdit.field.bannerGfxUrl'),
      text('virtualserver_hostbanner_url', 'serverEdit.field.url'),
      number('virtualserver_hostbanner_gfx_interval', 'serverEdit.field.gfxInterval'),
      choice(
        'virtualserver_hostbanner_mode',
        'serverEdit.field.size',
        [0, 'serverEdit.bannerMode.noAdjust'],
        [1, 'serverEdit.bannerMode.adjustIgnoreAspect'],
        [2, 'serverEdit.bannerMode.adjustKeepAspect'],
      ),
    ],
  },
  {
    title: 'serverEdit.section.hostButton',
    fields: [
      text('virtualserver_hostbutton_tooltip', 'serverEdit.field.tooltip'),
      text('virtualserver_hostbutton_url', 'serverEdit.field.url'),
      text('virtualserver_hostbutton_gfx_url', 'serverEdit.field.iconUrl'),
    ],
  },
]

/**
 * None of these has a minimum, because -1 stands for no limit and must remain possible to enter.
 */
const transfers: Section[] = [
  {
    title: 'serverEdit.section.upload',
    fields: [
      number('virtualserver_max_upload_total_bandwidth', 'serverEdit.field.bandwidthLimit'),
      number('virtualserver_upload_quota', 'serverEdit.field.uploadQuota'),
    ],
  },
  {
    title: 'serverEdit.section.download',
    fields: [
      number('virtualserver_max_download_total_bandwidth', 'serverEdit.field.bandwidthLimit'),
      number('virtualserver_download_quota', 'serverEdit.field.downloadQuota'),
    ],
  },
]

/**
 * Whole numbers without a minimum, like other number fields that pass no rules.
 */
const antiflood: Section[] = [
  {
    title: 'serverEdit.section.antiflood',
    fields: [
      number('virtualserver_antiflood_points_tick_reduce', 'serverEdit.field.pointsPerTickReduce'),
      number('virtualserver_antiflood_points_needed_command_block', 'serverEdit.field.pointsCommandBlock'),
      number('virtualserver_antiflood_points_needed_ip_block', 'serverEdit.field.pointsIpBlock'),
    ],
  },
]

/**
 * The encryption modes are listed as 0, 2, 1. The order is only that of the list on screen; the
 * number beside each label is what counts, so choosing the second entry sends 2.
 */
const security: Section[] = [
  {
    title: 'serverEdit.section.security',
    fields: [
      number('virtualserver_needed_identity_security_level', 'serverEdit.field.requiredSecurityLevel', {
        min: 0,
      }),
      choice(
        'virtualserver_codec_encryption_mode',
        'serverEdit.field.channelVoiceEncryption',
        [0, 'serverEdit.encryptionMode.individual'],
        [2, 'serverEdit.encryptionMode.forceGlobal'],
        [1, 'serverEdit.encryptionMode.disableGlobal'],
      ),
    ],
  },
]

/**
 * The admin group of a channel is a channel group as well, so two of the three default groups
 * choose from the same list. The dimming of other speakers is the one number here that may have a
 * fraction; the rest are whole.
 */
const misc: Section[] = [
  {
    title: 'serverEdit.section.defaultGroup',
    fields: [
      group('virtualserver_default_server_group', 'serverEdit.field.serverGroup', 'server'),
      group('virtualserver_default_channel_group', 'serverEdit.field.channelGroup', 'channel'),
      group('virtualserver_default_channel_admin_group', 'serverEdit.field.channelAdminGroup', 'channel'),
    ],
  },
  {
    title: 'serverEdit.section.complain',
    fields: [
      number('virtualserver_complain_autoban_count', 'serverEdit.field.autobanCount'),
      number('virtualserver_complain_autoban_time', 'serverEdit.field.autobanDuration'),
      number('virtualserver_complain_remove_time', 'serverEdit.field.removeAfter'),
    ],
  },
  {
    title: 'serverEdit.section.other',
    fields: [
      number(
        'virtualserver_min_clients_in_channel_before_forced_silence',
        'serverEdit.field.minClientsForSilence',
      ),
      number('virtualserver_priority_speaker_dimm_modificator', 'serverEdit.field.prioritySpeakerDim', {
        hasFraction: true,
      }),
      number('virtualserver_channel_temp_delete_delay_default', 'serverEdit.field.tempChannelDeleteDelay'),
      text('virtualserver_name_phonetic', 'serverEdit.field.phoneticName'),
      check('virtualserver_weblist_enabled', 'serverEdit.field.reportToServerList'),
    ],
  },
]

/**
 * Each of these is a separate boolean property, so switching one sends that one alone.
 */
const log: Section[] = [
  {
    title: 'serverEdit.loggingSection',
    fields: [
      check('virtualserver_log_client', 'serverEdit.log.clients'),
      check('virtualserver_log_channel', 'serverEdit.log.channels'),
      check('virtualserver_log_server', 'serverEdit.log.server'),
      check('virtualserver_log_query', 'serverEdit.log.serverQuery'),
      check('virtualserver_log_permissions', 'serverEdit.log.permissions'),
      check('virtualserver_log_filetransfer', 'serverEdit.log.filetransfer'),
    ],
  },
]

/**
 * The names matter twice: their order is that of the tabs, and each is part of a translation key,
 * as in `serverEdit.tab.general`. Renaming a category needs a new text as well.
 */
export const SERVER_EDIT_TABS = { general, host, transfers, antiflood, security, misc, log }
/**
 * Derived from the object, so a new category is known to the dialog without being listed again.
 */
export type ServerEditTab = keyof typeof SERVER_EDIT_TABS
