/** All that a sound can tell of. Sound packs name their files by these. */
export const SOUND_EVENT_KEYS = [
  'connection.connected',
  'connection.disconnected',
  'connection.disconnected.timeout',
  'connection.refused',
  'connection.banned',

  'server.edited',
  'server.edited.self',
  'server.kicked',

  'channel.created',
  'channel.deleted',
  'channel.moved',
  'channel.edited',
  'channel.edited.self',
  'channel.joined',
  'channel.kicked',

  'user.joined',
  'user.joined.connect',
  'user.joined.moved',
  'user.joined.kicked',
  'user.left',
  'user.left.disconnect',
  'user.left.timeout',
  'user.left.moved',
  'user.left.kicked.channel',
  'user.left.kicked.server',
  'user.left.banned',
  'user.banned',
  'user.moved',
  'user.moved.self',
  'user.poked.self',

  'group.server.assigned',
  'group.server.assigned.self',
  'group.server.revoked',
  'group.server.revoked.self',
  'group.channel.changed',
  'group.channel.changed.self',

  'message.received',
  'message.sent',
  'whisper.received',
  'whisper.target.missing',
  'whisper.target.tooMany',

  'recording.started',
  'recording.stopped',
  'recording.active',

  'microphone.muted',
  'microphone.activated',
  'sound.muted',
  'sound.activated',
  'away_activated',
  'away_deactivated',

  'sound.test',
  'sound.egg',
  'file.download.finished',
  'file.upload.finished',
  'error.insufficient_permissions',
] as const

/**
 * The union of the literal strings above. It rests on `as const`: without that, this would be
 * plain `string` and a misspelt key would compile. The same array feeds `z.enum` in records.ts, so
 * a key added or removed here changes the type and the checks at once. A pack may leave keys out
 * of its `files`, but one outside this list, such as 'sound.tests' for 'sound.test', fails the
 * check.
 */
export type SoundEventKey = (typeof SOUND_EVENT_KEYS)[number]
