import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { visibleName } from '@brondal/shared/channel-files/file-names.ts'
import type {
  DownloadChannelFileRequest,
  UploadChannelFileRequest,
} from '@brondal/shared/channel-files/records.ts'
import { Failure } from '../../i18n/failure.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { transferFailure } from '../../protocol/file-transfer/failures.ts'
import type { FileTransfer } from '../../protocol/file-transfer/messages.ts'
import { transferFile } from '../../protocol/file-transfer/thread.ts'
import type { Session } from '../../session/session.ts'
import { resolveFileTransferHost } from '../../session/staying/transfer-host.ts'
import { createOutcome } from './outcome.ts'
import { nameOnServer, pathIn, placeOf } from './place.ts'
import { createProgress, type MovingFile } from './progress.ts'
import { untilLeft } from './until-left.ts'
import { inTurn } from './upload-queue.ts'

export function downloadChannelFile(
  session: Session,
  { name, destinationPath, password = '', ...request }: DownloadChannelFileRequest,
): Promise<void> {
  const place = placeOf(session, request)
  const { channelId, folder } = place
  const told = nameOnServer(session, place, name)
  const file = { direction: 'download', name, path: pathIn(folder, told) } as const
  return reported(session, file, async (signal) => {
    const client = session.service.requireConnectedClient()
    const prepared = await client.fileTransferInitDownload(channelId, folder, password, told)
    await move(session, file, { ...prepared, size: Number(prepared.size), path: destinationPath }, signal)
  })
}

export function uploadChannelFile(
  session: Session,
  { sourcePath, overwrite = false, password = '', ...request }: UploadChannelFileRequest,
): Promise<void> {
  const place = placeOf(session, request)
  const { channelId, folder } = place
  const name = visibleName(basename(sourcePath))
  const file = { direction: 'upload', name, path: pathIn(folder, name) } as const
  return reported(session, file, (signal) =>
    inTurn(session, place, signal, async () => {
      const size = await sizeOf(sourcePath)
      const client = session.service.requireConnectedClient()
      const told = nameOnServer(session, place, name)
      const prepared = await client.fileTransferInitUpload(channelId, folder, password, size, overwrite, told)
      await move(session, file, { ...prepared, size, path: sourcePath }, signal)
    }),
  )
}

async function sizeOf(path: string): Promise<number> {
  const file = await stat(path).catch((error) => {
    throw transferFailure(error, 'upload')
  })
  if (!file.isFile()) throw new Failure('channelFiles.notAFile')
  if (file.size === 0) throw new Failure('channelFiles.fileEmpty')
  return file.size
}

async function move(
  session: Session,
  file: MovingFile,
  prepared: Omit<FileTransfer, 'direction'>,
  signal: AbortSignal,
): Promise<void> {
  const host = resolveFileTransferHost(session, prepared)
  const progress = createProgress(session, file, prepared.size)
  try {
    const transfer = { ...prepared, host, direction: file.direction }
    await transferFile(transfer, { signal, moved: progress.moved })
  } catch (error) {
    progress.failed(errorMessage(signal.aborted ? signal.reason : error))
    throw error
  }
  progress.finished()
}

/** By the end of a long transfer, the window that has asked for it may be gone. */
async function reported(
  session: Session,
  { direction, name }: MovingFile,
  act: (signal: AbortSignal) => Promise<void>,
): Promise<void> {
  session.service.requireConnectedClient()
  const outcome = createOutcome(session, direction, name)
  await untilLeft(session, async (signal) => {
    try {
      await act(signal)
    } catch (error) {
      if (signal.aborted) outcome.givenUp()
      else outcome.failed(error)
      throw error
    }
    outcome.done()
  })
}
