import type {
  CreateChannelFolderRequest,
  DeleteChannelFileRequest,
  RenameChannelFileRequest,
} from '@brondal/shared/channel-files/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import type { Session } from '../../session/session.ts'
import { askPatiently } from './patience.ts'
import { pathIn, placeOf } from './place.ts'

/** Deletes a file, or a folder with all that is in it. */
export async function deleteChannelFile(
  session: Session,
  { name, password, ...place }: DeleteChannelFileRequest,
): Promise<void> {
  const { channelId, folder } = placeOf(place)
  await askPatiently(session, (client) => client.fileTransferDeleteFile(channelId, folder, password, name))
  session.service.pushEvent(t('channelFiles.deleted', { name }), 'info')
}

export async function createChannelFolder(
  session: Session,
  { name: typed, password = '', ...place }: CreateChannelFolderRequest,
): Promise<void> {
  const { channelId, folder } = placeOf(place)
  const name = fileName(typed)
  if (!name) throw new Failure('channelFiles.invalidFolderName')
  const values = { cid: channelId, cpw: password, dirname: pathIn(folder, name) }
  await askPatiently(session, (client) => client.execCommand('ftcreatedir', values))
  session.service.pushEvent(t('channelFiles.folderCreated', { name }), 'info')
}

/** Gives a file or folder another name. It stays where it is. */
export async function renameChannelFile(
  session: Session,
  { name: oldName, newName: typed, password, ...place }: RenameChannelFileRequest,
): Promise<void> {
  const { channelId, folder } = placeOf(place)
  const newName = fileName(typed)
  if (!newName) throw new Failure('channelFiles.invalidNewName')
  await askPatiently(session, (client) =>
    client.fileTransferRenameFile(channelId, pathIn(folder, oldName), pathIn(folder, newName), password),
  )
  session.service.pushEvent(t('channelFiles.renamed', { oldName, newName }), 'info')
}

/** A typed name without what would lead to another folder. Empty when nothing is left of it. */
function fileName(typed: string): string {
  const name = typed.replace(/[/\\]/g, '').trim()
  return name === '.' || name === '..' ? '' : name
}
