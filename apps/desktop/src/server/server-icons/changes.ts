import { readFile, stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { crc32 } from 'node:zlib'
import { isLocalIcon } from '@brondal/shared/server-icons/local-icons.ts'
import type { UploadServerIconResult } from '@brondal/shared/server-icons/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { pictureType } from '../../pictures/picture-type.ts'
import type { Session } from '../../session/session.ts'
import { resolveFileTransferHost } from '../../session/staying/transfer-host.ts'
import { iconRemotePaths, underItsName } from './fetch.ts'
import { forgetIcon, putIcon } from './icons.ts'

const MOST_BYTES = 256 * 1024

/** An icon is called by what is in its file, so the same image never lies on the server twice. */
export async function uploadServerIcon(session: Session, path: string): Promise<UploadServerIconResult> {
  const client = session.service.requireConnectedClient()
  const data = await readImage(path)
  const iconId = crc32(data)
  if (isLocalIcon(iconId)) throw new Failure('serverIcons.idTaken')
  const [name] = iconRemotePaths(iconId)
  const transfer = await client.fileTransferInitUpload(0n, name, '', data.length)
  await client.uploadFileData(resolveFileTransferHost(session, transfer), transfer, Readable.from([data]))
  await putIcon(session, iconId, data)
  session.broadcast('serverIcons.changed', { iconId, action: 'uploaded' })
  session.service.pushEvent(t('serverIcons.uploaded', { id: iconId }), 'info')
  return { iconId }
}

async function readImage(path: string): Promise<Buffer> {
  const { size } = await stat(path)
  if (size === 0) throw new Failure('serverIcons.fileEmpty')
  if (size > MOST_BYTES) throw new Failure('serverIcons.tooLarge')
  const data = await readFile(path)
  // Fails in words with one that no page would show.
  pictureType(data)
  return data
}

export async function deleteServerIcon(session: Session, id: number): Promise<void> {
  const client = session.service.requireConnectedClient()
  const iconId = id >>> 0
  if (isLocalIcon(iconId)) throw new Failure('serverIcons.localStays')
  await underItsName(iconId, (name) => client.fileTransferDeleteFile(0n, name))
  await forgetIcon(session, iconId)
  session.broadcast('serverIcons.changed', { iconId, action: 'deleted' })
  session.service.pushEvent(t('serverIcons.deleted', { id: iconId }), 'info')
}
