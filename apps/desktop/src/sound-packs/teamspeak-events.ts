/*
 * Translates the sound names of TeamSpeak 3 into the events of this application. The table is
 * written from the application's side, since one event may stand for several TeamSpeak names, and
 * is then turned round once at loading, because a pack's settings.ini is read from the TeamSpeak
 * side. The type checks the event names, but the TeamSpeak names are plain strings, so a typing
 * error there goes unnoticed and the sound is not found. Events without a counterpart are left
 * out, as the `Partial` allows.
 */
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'

/** What the events of TeamSpeak 3 sound packs are called here. */
const TS3_KEYS: Partial<Record<SoundEventKey, string[]>> = {
  'connection.connected': ['CONNECTION_CONNECTED'],
  'connection.disconnected': ['CONNECTION_DISCONNECTED'],
  'connection.disconnected.timeout': ['CONNECTION_LOST_CONNECTION'],
  'connection.refused': ['SERVER_ERROR'],
  'connection.banned': ['YOU_WERE_BANNED'],

  'server.edited': ['SERVER_EDITED_BY_OTHER'],
  'server.edited.self': ['SERVER_EDITED_BY_YOU'],
  'server.kicked': ['YOU_WERE_KICKED_FROM_SERVER'],

  'channel.created': ['CHANNEL_CREATED_BY_YOU', 'CHANNEL_CREATED_BY_OTHER'],
  'channel.deleted': ['CHANNEL_DELETED_BY_YOU', 'CHANNEL_DELETED_BY_OTHER'],
  'channel.moved': ['CHANNEL_MOVED_BY_YOU', 'CHANNEL_MOVED_BY_OTHER'],
  'channel.edited': [
    'CHANNEL_EDITED_CURRENT_BY_OTHER',
    'CHANNEL_EDITED_OTHER_BY_YOU',
    'CHANNEL_EDITED_OTHER_BY_OTHER',
  ],
  'channel.edited.self': ['CHANNEL_EDITED_CURRENT_BY_YOU'],
  'channel.joined': ['YOU_SWITCHED_CHANNEL'],
  'channel.kicked': ['YOU_WERE_KICKED_FROM_CHANNEL'],

  'user.joined': ['CLIENT_SWITCHED_TO_CURRENT_CHANNEL_APPEARS', 'CLIENT_SWITCHED_TO_CURRENT_CHANNEL_STAYS'],
  'user.joined.connect': ['CLIENT_CONNECTION_CONNECTED_CURRENT_CHANNEL'],
  'user.joined.moved': ['CLIENT_MOVED_TO_CURRENT_CHANNEL_APPEARS'],
  'user.joined.kicked': [
    'CLIENT_WAS_KICKED_FROM_CHANNEL_TO_CURRENT_CHANNEL_APPEARS',
    'CLIENT_WAS_KICKED_FROM_CHANNEL_TO_CURRENT_CHANNEL_STAYS',
  ],
  'user.left': [
    'CLIENT_SWITCHED_FROM_CURRENT_CHANNEL_DISAPPEARS',
    'CLIENT_SWITCHED_FROM_CURRENT_CHANNEL_STAYS',
  ],
  'user.left.disconnect': ['CLIENT_CONNECTION_DISCONNECTED_CURRENT_CHANNEL'],
  'user.left.timeout': ['CLIENT_CONNECTION_LOST_CONNECTION_CURRENT_CHANNEL'],
  'user.left.moved': [
    'CLIENT_MOVED_FROM_CURRENT_CHANNEL_DISAPPEARS',
    'CLIENT_MOVED_FROM_CURRENT_CHANNEL_STAYS',
  ],
  'user.left.kicked.channel': [
    'CLIENT_WAS_KICKED_FROM_CHANNEL_FROM_CURRENT_CHANNEL_DISAPPEARS',
    'CLIENT_WAS_KICKED_FROM_CHANNEL_FROM_CURRENT_CHANNEL_STAYS',
  ],
  'user.left.kicked.server': ['CLIENT_WAS_KICKED_FROM_SERVER_CURRENT_CHANNEL'],
  'user.left.banned': ['CLIENT_WAS_BANNED_CURRENT_CHANNEL', 'CLIENT_WAS_BANNED_SERVER'],
  'user.moved': ['CLIENT_MOVED_TO_CURRENT_CHANNEL_STAYS'],
  'user.moved.self': ['YOU_WERE_MOVED_TO_DIFFERENT_CHANNEL'],
  'user.poked.self': ['OTHER_RECEIVED_POKE'],

  'group.server.assigned.self': ['YOU_SERVERGROUP_ADDED_BY_USER'],
  'group.server.revoked.self': ['YOU_SERVERGROUP_REMOVED_BY_USER'],
  'group.channel.changed.self': ['YOU_CHANNELGROUP_CHANGED_BY_USER'],

  'message.received': [
    'CHAT_RECEIVED_MESSAGE',
    'CHAT_RECEIVED_MESSAGE_CLIENT',
    'CHAT_RECEIVED_MESSAGE_CHANNEL',
    'CHAT_RECEIVED_MESSAGE_SERVER',
  ],
  'message.sent': [
    'CHAT_SENT_MESSAGE',
    'CHAT_SENT_MESSAGE_CLIENT',
    'CHAT_SENT_MESSAGE_CHANNEL',
    'CHAT_SENT_MESSAGE_SERVER',
  ],
  'whisper.received': ['SPECIAL_WHISPER_NOTIFY'],
  'whisper.target.missing': ['OTHER_WHISPERTARGET_NOT_FOUND'],
  'whisper.target.tooMany': ['OTHER_WHISPERTARGET_TOO_MANY'],

  'recording.started': ['CLIENT_RECORDING_START'],
  'recording.stopped': ['CLIENT_RECORDING_STOP'],
  'recording.active': ['CLIENT_RECORDING_IN_CHANNEL'],

  'microphone.muted': ['SOUND_CAPTURE_MUTED'],
  'microphone.activated': ['SOUND_CAPTURE_UNMUTED'],
  'sound.muted': ['SOUND_PLAYBACK_MUTED'],
  'sound.activated': ['SOUND_PLAYBACK_UNMUTED'],
  away_activated: ['STATUS_SET_AWAY'],
  away_deactivated: ['STATUS_SET_PRESENT'],

  'sound.test': ['SPECIAL_SOUND_TEST', 'SPECIAL_3D_TEST'],
  'error.insufficient_permissions': ['SERVER_INSUFFICIENT_PERMISSIONS'],
}

/**
 * Each name in a list becomes an entry of its own: `sound.test` with its two names gives
 * `SPECIAL_SOUND_TEST` and `SPECIAL_3D_TEST`, both leading to `sound.test`. Several names may
 * share an event, but a name can lead to one event only: if it stood in two lists, the later entry
 * would silently replace the earlier. Lookups are exact, so names have to be asked for in
 * capitals. The cast is needed because `Object.entries` gives the keys back as plain strings.
 */
export const TS3_TO_BRD2: ReadonlyMap<string, SoundEventKey> = new Map(
  Object.entries(TS3_KEYS).flatMap(([event, keys]) => keys.map((key) => [key, event as SoundEventKey])),
)
