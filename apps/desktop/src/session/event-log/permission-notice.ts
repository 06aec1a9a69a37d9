import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { formatByteSize, parseInteger } from '../../protocol/values.ts'
import type { SessionCore } from '../core.ts'
import type { SessionModel } from '../model/model.ts'
import { pushEvent } from './log.ts'

const AVATAR_SIZE = 'i_client_max_avatar_filesize'
/** The session asks for the groups by itself. Nobody misses them. */
const ASKED_FOR_BY_ITSELF = ['b_virtualserver_servergroup_list', 'b_virtualserver_channelgroup_list']

/** Tells which permission the server missed. */
export function logInsufficientPermission(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const name = permissionName(model, row)
  if (ASKED_FOR_BY_ITSELF.includes(name)) return
  const line =
    name === AVATAR_SIZE
      ? t('commandError.avatarTooLarge', { permission: name, limit: avatarLimit(model) })
      : t('commandError.permissionMissing', { permission: name })
  pushEvent(session, line, 'error')
}

function permissionName({ permissionIdToName }: SessionModel, row: NotifyRow): string {
  const id = parseInteger(row.failed_permid, 0)
  const names = [permissionIdToName.get(id), row.failed_permsid ?? row.permsid]
  const name = names.find((known) => known && !/^\d+$/.test(known))
  return name ?? (id > 0 ? `permid ${id}` : t('common.unknown'))
}

function avatarLimit({ neededPermissionsByName }: SessionModel): string {
  const bytes = neededPermissionsByName.get(AVATAR_SIZE)
  if (bytes === undefined) return t('common.unknown')
  if (bytes === -1) return t('commandError.avatarUnlimited')
  return t('commandError.avatarLimit', { size: formatByteSize(bytes), bytes })
}
