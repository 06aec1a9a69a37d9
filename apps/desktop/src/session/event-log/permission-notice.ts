import type { NotifyRow } from '../../protocol/rows.ts'
import { formatByteSize, parseInteger } from '../../protocol/values.ts'
import type { SessionCore } from '../core.ts'
import type { SessionModel } from '../model.ts'
import type { PermissionNoticeOperations } from '../operations.ts'

const AVATAR_SIZE = 'i_client_max_avatar_filesize'
/** The session asks for the groups by itself. Nobody misses them. */
const ASKED_FOR_BY_ITSELF = ['b_virtualserver_servergroup_list', 'b_virtualserver_channelgroup_list']

/** Tells which permission the server missed. */
export function createPermissionNotice({ model, service }: SessionCore): PermissionNoticeOperations {
  return {
    logInsufficientPermission(row) {
      const name = permissionName(model, row)
      if (ASKED_FOR_BY_ITSELF.includes(name)) return
      const line =
        name === AVATAR_SIZE
          ? `Avatar-Upload abgelehnt: ${AVATAR_SIZE} (Limit ${avatarLimit(model)}). Der Wert ist in Bytes — für 1 MiB z.B. 1048576 setzen, oder -1 für unbegrenzt.`
          : `Unzureichende Client-Berechtigungen. Fehlende Berechtigung: ${name}`
      service.pushEvent(line, 'error')
    },
  }
}

function permissionName({ permissionIdToName }: SessionModel, row: NotifyRow): string {
  const id = parseInteger(row.failed_permid, 0)
  const names = [permissionIdToName.get(id), row.failed_permsid ?? row.permsid]
  const name = names.find((known) => known && !/^\d+$/.test(known))
  return name ?? (id > 0 ? `permid ${id}` : 'unbekannt')
}

function avatarLimit({ neededPermissionsByName }: SessionModel): string {
  const bytes = neededPermissionsByName.get(AVATAR_SIZE)
  if (bytes === undefined) return 'unbekannt'
  return bytes === -1 ? 'unbegrenzt (-1)' : `${formatByteSize(bytes)} (${bytes} Bytes)`
}
