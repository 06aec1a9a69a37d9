/*
 * Holds the checks for a channel's stored files and for server icons and avatars, with the types
 * inferred from them. The file requests share one set of fields that names the channel, the folder
 * and its password, and each adds what its own action needs. Pictures are asked for by icon id or
 * by a client's unique id, and the answer carries a status with optional image data. The avatar
 * answer is derived from the icon answer, so a change to the latter reaches both.
 */
import { z } from 'zod'
import { channelTreeId, filledText, positiveNumber, textOfLength, wholeNumber } from './fields.ts'

/**
 * A plain set of fields, not a schema, so that each file request can spread it into its own
 * object. A change here reaches all of them. Without a `path` a request means the top folder: {
 * channelId: 'ch-1', name: 'a' } parses with `path` '/'.
 */
const channelFolder = {
  channelId: channelTreeId,
  /** A folder of the channel's file storage. */
  path: z.string().default('/'),
  password: z.string().optional(),
}
/**
 * Used only where a name is being given, for a new folder or as the new name in a rename. Names of
 * entries that already exist go through `filledText` instead.
 */
const newFileName = textOfLength(1, 128)

export const ListChannelFilesRequestSchema = z.object(channelFolder)
export type ListChannelFilesRequest = z.infer<typeof ListChannelFilesRequestSchema>

export const ChannelFileEntrySchema = z.object({
  name: z.string(),
  size: wholeNumber.default(0),
  type: z.enum(['file', 'directory']).default('file'),
  /** The folder that holds the entry. */
  path: z.string().default('/'),
  /** Unix seconds. */
  datetime: wholeNumber.optional(),
})
export type ChannelFileEntry = z.infer<typeof ChannelFileEntrySchema>

/**
 * `percent` is sent along and not checked against the byte counts, so the sender has to keep them
 * in step: 50 of 200 bytes is 25. `totalBytes` may be 0, which a sender must handle before
 * dividing by it.
 */
export const FileTransferProgressSchema = z.object({
  /** Counts up from 1 within a server session. */
  id: z.int(),
  direction: z.enum(['upload', 'download']),
  name: z.string(),
  /** Folder and name. */
  path: z.string().default('/'),
  bytesTransferred: z.number().nonnegative(),
  totalBytes: z.number().nonnegative(),
  percent: z.number().min(0).max(100),
  status: z.enum(['running', 'finished', 'error']),
  error: z.string().optional(),
})
export type FileTransferProgress = z.infer<typeof FileTransferProgressSchema>

export const DownloadChannelFileRequestSchema = z.object({
  ...channelFolder,
  name: filledText,
  destinationPath: filledText,
})
export type DownloadChannelFileRequest = z.infer<typeof DownloadChannelFileRequestSchema>

export const UploadChannelFileRequestSchema = z.object({ ...channelFolder, sourcePath: filledText })
export type UploadChannelFileRequest = z.infer<typeof UploadChannelFileRequestSchema>

export const DeleteChannelFileRequestSchema = z.object({ ...channelFolder, name: filledText })
export type DeleteChannelFileRequest = z.infer<typeof DeleteChannelFileRequestSchema>

export const CreateChannelFolderRequestSchema = z.object({ ...channelFolder, name: newFileName })
export type CreateChannelFolderRequest = z.infer<typeof CreateChannelFolderRequestSchema>

export const RenameChannelFileRequestSchema = z.object({
  ...channelFolder,
  name: filledText,
  newName: newFileName,
})
export type RenameChannelFileRequest = z.infer<typeof RenameChannelFileRequestSchema>

/**
 * `z.custom` without a check lets any value through to the transform, so an odd id is converted
 * instead of refused. `>>> 0` wraps into 0 to 4294967295: -1 becomes 4294967295, and 'x' becomes
 * NaN and then 0.
 */
export const ResolveServerIconRequestSchema = z.object({
  /** Permission values hold icon ids as signed numbers, so whatever comes is read as unsigned 32 bits. */
  iconId: z.custom<number>().transform((id) => Number(id) >>> 0),
  serverUniqueId: z.string().default(''),
})
export type ResolveServerIconRequest = z.infer<typeof ResolveServerIconRequestSchema>

/**
 * `url`, `spriteId` and `errorMessage` are all optional whatever the status is, so 'loaded' alone
 * does not prove that `url` is set.
 */
export const ServerIconResolutionSchema = z.object({
  status: z.enum(['empty', 'loaded', 'error']),
  /** The image as a data URL. */
  url: z.string().optional(),
  /** An image of our own icon sheet. */
  spriteId: z.string().optional(),
  errorMessage: z.string().optional(),
})
export type ServerIconResolution = z.infer<typeof ServerIconResolutionSchema>

export const ServerIconEntrySchema = z.object({ id: wholeNumber, size: wholeNumber.optional() })
export type ServerIconEntry = z.infer<typeof ServerIconEntrySchema>

export const ServerIconListSchema = z.object({
  serverUniqueId: z.string(),
  icons: z.array(ServerIconEntrySchema),
})
export type ServerIconList = z.infer<typeof ServerIconListSchema>

export const DeleteServerIconRequestSchema = z.object({ iconId: positiveNumber })
export type DeleteServerIconRequest = z.infer<typeof DeleteServerIconRequestSchema>

export const UploadServerIconRequestSchema = z.object({ path: filledText })
export type UploadServerIconRequest = z.infer<typeof UploadServerIconRequestSchema>

export const UploadServerIconResultSchema = z.object({ iconId: positiveNumber })
export type UploadServerIconResult = z.infer<typeof UploadServerIconResultSchema>

export const ServerIconChangedSchema = z.object({
  iconId: wholeNumber,
  action: z.enum(['uploaded', 'deleted']),
})
export type ServerIconChanged = z.infer<typeof ServerIconChangedSchema>

export const ResolveAvatarRequestSchema = z.object({
  uniqueId: filledText,
  avatarHash: z.string().optional(),
})
export type ResolveAvatarRequest = z.infer<typeof ResolveAvatarRequestSchema>

/**
 * Avatars take the icon answer without the sprite, and a `spriteId` in the input is dropped, not
 * refused. A field added to the icon answer appears here as well.
 */
export const AvatarResolutionSchema = ServerIconResolutionSchema.omit({ spriteId: true })
export type AvatarResolution = z.infer<typeof AvatarResolutionSchema>

export const UploadAvatarRequestSchema = z.object({ filePath: filledText })
export type UploadAvatarRequest = z.infer<typeof UploadAvatarRequestSchema>

export const AvatarInfoSchema = z.object({
  avatarHash: z.string(),
  /** The image as a data URL. */
  avatarUrl: z.string(),
})
export type AvatarInfo = z.infer<typeof AvatarInfoSchema>
