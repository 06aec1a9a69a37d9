import type { ClientDbEntry } from '@brondal/shared/client-database/records.ts'
import { isServed } from '../bridge/brondal.ts'
import { entry, sep, showMenu } from '../menus/entries.ts'

const IDS = ['copyUid', 'copyNickname', 'openPermissions', 'ban', 'delete'] as const
type PersonAction = (typeof IDS)[number]

/** What can be done with somebody from the client database. Answers what was chosen. */
export async function showPersonMenu(
  { uniqueId, nickname }: ClientDbEntry,
  x: number,
  y: number,
): Promise<PersonAction | undefined> {
  const items = [
    entry('copyUid', 'clientDb.copyUid', 'copy', { enabled: uniqueId !== '' }),
    entry('copyNickname', 'clientDb.copyNickname', 'copy', { enabled: nickname !== '' }),
    entry('openPermissions', 'clientDb.openPermissions', 'permission_client'),
    entry('ban', 'clientDb.ban', 'ban_client', { enabled: uniqueId !== '' }),
    sep,
    entry('delete', 'clientDb.delete', 'delete'),
  ]
  const isOffered = (id: string) => id !== 'openPermissions' || isServed('app.openPermissionEditorWindow')
  const chosen = await showMenu(items, x, y, isOffered)
  return IDS.find((id) => id === chosen)
}
