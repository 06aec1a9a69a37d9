import { claimUserWriteTarget } from '../../chosen-files/write-guard.ts'
import type { ServerSubject } from '../../session/subject.ts'
import { createChannelFolder, deleteChannelFile, renameChannelFile } from './changes.ts'
import { captureChannelFile, finishChannelFileList, listChannelFiles } from './listing.ts'
import { downloadChannelFile, uploadChannelFile } from './transfers.ts'
import { windows } from './windows.ts'

export const channelFiles = {
  windows,
  requests: {
    'connection.listChannelFiles': (folder, { session }) => listChannelFiles(session, folder),
    'connection.downloadChannelFile': (file, { session }) =>
      downloadChannelFile(session, { ...file, destinationPath: claimUserWriteTarget(file.destinationPath) }),
    'connection.uploadChannelFile': (file, { session }) => uploadChannelFile(session, file),
    'connection.deleteChannelFile': (file, { session }) => deleteChannelFile(session, file),
    'connection.createChannelFolder': (folder, { session }) => createChannelFolder(session, folder),
    'connection.renameChannelFile': (file, { session }) => renameChannelFile(session, file),
  },
  commands: {
    notifyfilelist: captureChannelFile,
    notifyfilelistfinished: finishChannelFileList,
  },
} satisfies ServerSubject
