import { z } from 'zod'
import { channelTreeId, filledText, positiveNumber, textOfLength, wholeNumber } from '../messages/fields.ts'

// `botId` is the bot's id in the channel tree: 'u-' and its client id.

const permissionValues = z.record(z.string(), z.number())
/** null removes the permission. */
const permissionValue = z.int().nullable()

export const CreateBotRequestSchema = z.object({ channelId: channelTreeId })

export const BotAddSongRequestSchema = z.object({ botId: filledText, url: filledText })

export const BotAddFileSongRequestSchema = z.object({
  botId: filledText,
  channelId: channelTreeId,
  path: z.string().default('/'),
  name: filledText,
})

export const BotRemoveSongRequestSchema = z.object({ botId: filledText, trackId: positiveNumber })

export const BotDeleteRequestSchema = z.object({ botId: filledText })

export const BotPlayerActionSchema = z.object({
  botId: z.string(),
  action: z.enum(['stop', 'play', 'pause', 'next', 'previous']),
})
export type BotPlayerAction = z.infer<typeof BotPlayerActionSchema>

export const BotVolumeSchema = z.object({
  botId: z.string(),
  /** Percent. */
  volume: z.number().min(0).max(200),
})

export const BotSeekSchema = z.object({ botId: z.string(), position: z.number().nonnegative() })

export const BotSelectTrackSchema = z.object({ botId: z.string(), trackId: positiveNumber })

const BotSongSchema = z.object({
  id: z.number(),
  title: z.string(),
  description: z.string(),
  url: z.string(),
  thumbnailUrl: z.string().optional(),
  duration: z.number(),
})
export type BotSong = z.infer<typeof BotSongSchema>

export const BotInfoSchema = z.object({
  id: z.string(),
  name: z.string(),
  /** `playerState` in words. */
  status: z.string(),
  /** Percent. */
  volume: z.number(),
  clientId: z.number(),
  /** 0 until the server has told what it plays. */
  botDatabaseId: z.number(),
  /** 0 asleep, 1 loading, 2 playing, 3 paused, 4 stopped. */
  playerState: z.number(),
  /** 0 when the bot has none. */
  playlistId: z.number(),
  replayIndex: z.number(),
  bufferedIndex: z.number(),
  /** Where the song ends; 0 when that is unknown, as for a live stream. */
  maxIndex: z.number(),
  seekable: z.boolean(),
  currentTrackUrl: z.string().optional(),
  currentTrackId: z.number().optional(),
  thumbnailUrl: z.string().optional(),
  playlist: z.array(BotSongSchema),
  currentTrack: z.string().optional(),
})
export type BotInfo = z.infer<typeof BotInfoSchema>

const BotSettingsSchema = z.object({
  botId: z.string(),
  name: z.string(),
  channelCommander: z.boolean(),
  prioritySpeaker: z.boolean(),
  /** 0 once through, 1 the playlist again and again, 2 one song again and again, 3 shuffled. */
  replayMode: z.int().min(0).max(3),
  maxPlaylistSize: wholeNumber,
  deletePlayed: z.boolean(),
  notifySongChange: z.boolean(),
})
export type BotSettings = z.infer<typeof BotSettingsSchema>

export const KnownBotSettingsSchema = BotSettingsSchema.extend({
  /** Why the server does not tell those of the playlist. They stand at their defaults then. */
  playlistRefusal: z.string().optional(),
})
export type KnownBotSettings = z.infer<typeof KnownBotSettingsSchema>

/** Only the given settings change. */
export const BotEditSettingsRequestSchema = BotSettingsSchema.partial().required({ botId: true })
export type BotEditSettingsRequest = z.infer<typeof BotEditSettingsRequestSchema>

export const BotPermissionsRequestSchema = z.object({
  botId: z.string(),
  /** A client's unique id or database id, to read its own permissions too. */
  client: z.string().optional(),
})
export type BotPermissionsRequest = z.infer<typeof BotPermissionsRequestSchema>

export const BotPermissionsSchema = z.object({
  botId: z.string(),
  general: permissionValues,
  clientDatabaseId: z.int().optional(),
  clientPermissions: permissionValues.optional(),
})
export type BotPermissions = z.infer<typeof BotPermissionsSchema>

export const BotSetPermissionRequestSchema = z.object({
  botId: z.string(),
  permission: z.string(),
  value: permissionValue,
  /** Sets it for this client only. */
  clientDatabaseId: z.int().optional(),
})

export const PlaylistEntrySchema = z.object({
  id: positiveNumber,
  title: z.string().default(''),
  type: z.int().default(0),
  ownerDatabaseId: wholeNumber.default(0),
  botDatabaseId: wholeNumber.default(0),
  ownerName: z.string().default(''),
  neededPowerModify: z.int().default(0),
  neededPowerPermissionModify: z.int().default(0),
  neededPowerDelete: z.int().default(0),
  neededPowerSongAdd: z.int().default(0),
  neededPowerSongMove: z.int().default(0),
  neededPowerSongRemove: z.int().default(0),
})
export type PlaylistEntry = z.infer<typeof PlaylistEntrySchema>

export const PlaylistIdRequestSchema = z.object({ playlistId: positiveNumber })

export const PlaylistEditRequestSchema = z.object({
  playlistId: positiveNumber,
  title: textOfLength(0, 128).optional(),
  description: textOfLength(0, 1024).optional(),
})
export type PlaylistEditRequest = z.infer<typeof PlaylistEditRequestSchema>

export const PlaylistPermissionRequestSchema = z.object({
  playlistId: positiveNumber,
  clientDatabaseId: positiveNumber.optional(),
})
export type PlaylistPermissionRequest = z.infer<typeof PlaylistPermissionRequestSchema>

export const PlaylistPermissionValueRequestSchema = PlaylistPermissionRequestSchema.extend({
  permission: filledText,
  value: permissionValue,
})
export type PlaylistPermissionValueRequest = z.infer<typeof PlaylistPermissionValueRequestSchema>

export const PlaylistPermissionsSchema = z.object({
  general: permissionValues,
  client: permissionValues.optional(),
})
export type PlaylistPermissions = z.infer<typeof PlaylistPermissionsSchema>
