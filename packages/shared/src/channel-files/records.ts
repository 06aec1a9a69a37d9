import { z } from 'zod'
import { channelTreeId, filledText, tabOfDialog, textOfLength, wholeNumber } from '../messages/fields.ts'

const channelFolder = {
  channelId: channelTreeId,
  /** A folder of the channel's file storage. */
  path: z.string().default('/'),
  password: z.string().optional(),
}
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

export const UploadChannelFileRequestSchema = z.object({
  ...channelFolder,
  sourcePath: filledText,
  /** Else the server refuses a file whose name is there already. */
  overwrite: z.boolean().optional(),
})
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

export const OpenChannelFilesWindowSchema = z.object({
  channelId: filledText,
  channelName: filledText,
  /** The window then picks an audio file for this music bot. */
  pickAudioForBotId: filledText.optional(),
  connectionId: tabOfDialog,
})
