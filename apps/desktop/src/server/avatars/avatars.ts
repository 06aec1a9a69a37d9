import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { AvatarInfo, AvatarResolution, ResolveAvatarRequest } from '@brondal/shared/avatars/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { pictureDataUrl } from '../../pictures/picture-type.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { transferFailure } from '../../protocol/file-transfer/failures.ts'
import { readDownload } from '../../protocol/file-transfer/read.ts'
import { formatByteSize } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { resolveFileTransferHost } from '../../session/staying/transfer-host.ts'
import { shrinkImage } from './shrink.ts'

const MOST_BYTES_TO_LOAD = 4 * 1024 * 1024
const MOST_BYTES_TO_SEND = 1024 * 1024
const UNLIMITED = -1
/** For servers that have not told what they allow. */
const USUAL_LIMIT = 200_000

/** Avatars belong to the server. */
const NO_CHANNEL = 0n

/** Somebody's avatar, from the server. Who has none announces no hash. */
export async function resolveAvatar(
  session: Session,
  { uniqueId, avatarHash }: ResolveAvatarRequest,
): Promise<AvatarResolution> {
  const fileId = toAvatarFileId(uniqueId)
  if (!avatarHash || !fileId || session.model.state !== 'connected') return { status: 'empty' }
  try {
    const data = await download(session, `/avatar_${fileId}`)
    const url = pictureDataUrl(data)
    return url ? { status: 'loaded', url } : { status: 'empty' }
  } catch (error) {
    return { status: 'error', errorMessage: errorMessage(transferFailure(error, 'download')) }
  }
}

async function download(session: Session, name: string): Promise<Buffer> {
  const client = session.service.requireConnectedClient()
  const transfer = await client.fileTransferInitDownload(NO_CHANNEL, name, '')
  if (transfer.size > MOST_BYTES_TO_LOAD) {
    throw new Failure('avatars.tooLargeToShow', { size: formatByteSize(Number(transfer.size)) })
  }
  const host = resolveFileTransferHost(session, transfer)
  return readDownload((target) => client.downloadFileData(host, transfer, target))
}

export async function uploadOwnAvatar(session: Session, path: string): Promise<AvatarInfo> {
  const client = session.service.requireConnectedClient()
  try {
    const data = await prepareAvatarUploadBuffer(path, uploadLimit(session))
    const avatarUrl = pictureDataUrl(data) ?? ''
    const avatarHash = createHash('md5').update(data).digest('hex')
    const transfer = await client.fileTransferInitUpload(NO_CHANNEL, '/avatar', '', data.length)
    await client.uploadFileData(resolveFileTransferHost(session, transfer), transfer, Readable.from([data]))
    await announce(session, avatarHash)
    session.service.pushEvent(t('avatars.uploaded'), 'info')
    return { avatarHash, avatarUrl }
  } catch (error) {
    throw transferFailure(error, 'upload')
  }
}

export async function deleteOwnAvatar(session: Session): Promise<void> {
  await session.service.requireConnectedClient().fileTransferDeleteFile(NO_CHANNEL, '/avatar_')
  await announce(session, '')
  session.service.pushEvent(t('infoPanel.avatarRemoved'), 'info')
}

/** Tells everybody which avatar there is now. */
async function announce({ service }: Session, avatarHash: string): Promise<void> {
  const flag = { client_flag_avatar: avatarHash }
  await service.requireConnectedClient().execCommand('clientupdate', flag)
  service.captureClientProperties({ clid: String(service.ownClientId()), ...flag })
}

function uploadLimit({ model }: Session): number {
  const allowed = model.neededPermissionsByName.get('i_client_max_avatar_filesize') ?? USUAL_LIMIT
  if (allowed === UNLIMITED) return MOST_BYTES_TO_SEND
  if (allowed <= 0) throw new Failure('avatars.notAllowed')
  return Math.min(allowed, MOST_BYTES_TO_SEND)
}

/** Other programs may show what ours cannot read: if it is small enough, it goes out as it is. */
async function prepareAvatarUploadBuffer(path: string, mostBytes: number): Promise<Buffer> {
  const { size } = await stat(path)
  if (size === 0) throw new Failure('channelFiles.fileEmpty')
  const shrunk = await shrinkImage(path, mostBytes)
  if (shrunk && shrunk.length <= mostBytes) return shrunk
  if (size <= mostBytes) return readFile(path)
  throw new Failure('avatars.tooLarge', {
    size: formatByteSize(shrunk?.length ?? size),
    limit: formatByteSize(mostBytes),
  })
}

/** Servers call the avatar of a client by its unique id, written in the letters a to p. */
function toAvatarFileId(uniqueId: string): string {
  const letterOf = (digit: string) => String.fromCharCode(97 + Number.parseInt(digit, 16))
  return Buffer.from(uniqueId, 'base64').toString('hex').replace(/./g, letterOf)
}
