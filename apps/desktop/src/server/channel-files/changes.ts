import { visibleName } from '@brondal/shared/channel-files/file-names.ts'
import type {
  CreateChannelFolderRequest,
  DeleteChannelFileRequest,
  RenameChannelFileRequest,
} from '@brondal/shared/channel-files/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import type { Session } from '../../session/session.ts'
import { nameOnServer, pathIn, placeOf } from './place.ts'

/** Deletes a file, or a folder with all that is in it. */
export async function deleteChannelFile(
  session: Session,
  { name, password, ...request }: DeleteChannelFileRequest,
): Promise<void> {
  const place = placeOf(session, request)
  const { channelId, folder } = place
  const told = nameOnServer(session, place, name)
  const client = session.service.requireConnectedClient()
  await client.fileTransferDeleteFile(channelId, folder, password, told)
  session.service.pushEvent(t('channelFiles.deleted', { name }), 'info')
}

export async function createChannelFolder(
  session: Session,
  { name: typed, password = '', ...place }: CreateChannelFolderRequest,
): Promise<void> {
  const { channelId, folder } = placeOf(session, place)
  const name = fileName(typed)
  if (!name) throw new Failure('channelFiles.invalidFolderName')
  const values = { cid: channelId, cpw: password, dirname: pathIn(folder, name) }
  await session.service.requireConnectedClient().execCommand('ftcreatedir', values)
  session.service.pushEvent(t('channelFiles.folderCreated', { name }), 'info')
}

/** Gives a file or folder another name. It stays where it is. */
export async function renameChannelFile(
  session: Session,
  { name: oldName, newName: typed, password, ...request }: RenameChannelFileRequest,
): Promise<void> {
  const place = placeOf(session, request)
  const { channelId, folder } = place
  const newName = fileName(typed)
  if (!newName) throw new Failure('channelFiles.invalidNewName')
  const old = pathIn(folder, nameOnServer(session, place, oldName))
  const client = session.service.requireConnectedClient()
  await client.fileTransferRenameFile(channelId, old, pathIn(folder, newName), password)
  session.service.pushEvent(t('channelFiles.renamed', { oldName, newName }), 'info')
}

/** A typed name without what would lead to another folder. Empty when nothing is left of it. */
function fileName(typed: string): string {
  const name = visibleName(typed.replace(/[/\\]/g, ''))
  return name === '.' || name === '..' ? '' : name
}
