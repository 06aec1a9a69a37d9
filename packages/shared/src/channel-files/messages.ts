import { z } from 'zod'
import { tabEvent, tabRequest } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import {
  ChannelFileEntrySchema,
  CreateChannelFolderRequestSchema,
  DeleteChannelFileRequestSchema,
  DownloadChannelFileRequestSchema,
  FileTransferProgressSchema,
  ListChannelFilesRequestSchema,
  OpenChannelFilesWindowSchema,
  RenameChannelFileRequestSchema,
  UploadChannelFileRequestSchema,
} from './records.ts'

export const channelFiles = {
  'connection.listChannelFiles': tabRequest(ListChannelFilesRequestSchema, z.array(ChannelFileEntrySchema)),
  'connection.downloadChannelFile': tabRequest(DownloadChannelFileRequestSchema, nothing),
  'connection.uploadChannelFile': tabRequest(UploadChannelFileRequestSchema, nothing),
  'connection.deleteChannelFile': tabRequest(DeleteChannelFileRequestSchema, nothing),
  'connection.createChannelFolder': tabRequest(CreateChannelFolderRequestSchema, nothing),
  'connection.renameChannelFile': tabRequest(RenameChannelFileRequestSchema, nothing),
  'app.openChannelFilesWindow': tabRequest(OpenChannelFilesWindowSchema, done),

  'connection.fileTransferProgressed': tabEvent(FileTransferProgressSchema),
}
