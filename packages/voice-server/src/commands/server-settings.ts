import { Refusal } from '../errors.ts'
import { invokedBy, tell } from '../notify.ts'
import { passwordHash } from '../passwords.ts'
import { refreshStanding } from '../world/clients.ts'
import { groupRows } from '../world/groups.ts'
import { mustHave } from '../world/permissions.ts'
import { readServerChanges, serverRow } from '../world/server-properties.ts'
import type { Commands } from './command.ts'
import { permissionListRows } from './permission-list.ts'

export const serverSettings: Commands = {
  servergetvariables: ({ world, reply }) => reply(serverRow(world), 'notifyserverupdated'),

  serveredit: ({ world, client, row }) => {
    const changes = readServerChanges(world, client, row)
    const password = row.virtualserver_password
    const changesPassword = password !== undefined && passwordHash(password) !== world.passwordHash
    if (changesPassword) mustHave(world, client, 'b_virtualserver_modify_password')
    if (Object.keys(changes).length === 0 && !changesPassword) throw new Refusal('noModifications')
    Object.assign(world.properties, changes)
    if (changesPassword) world.passwordHash = passwordHash(password)
    const news = { ...changes, virtualserver_flag_password: world.passwordHash !== '' }
    tell(world.clients.values(), 'notifyserveredited', { ...news, ...invokedBy(client) })
  },

  permissionlist: ({ world, client, reply }) => {
    mustHave(world, client, 'b_serverinstance_permission_list')
    reply(permissionListRows(), 'notifypermissionlist')
  },

  servergrouplist: ({ world, client, reply }) => {
    mustHave(world, client, 'b_virtualserver_servergroup_list')
    reply(groupRows(world.serverGroups, 'sgid'), 'notifyservergrouplist')
  },

  channelgrouplist: ({ world, client, reply }) => {
    mustHave(world, client, 'b_virtualserver_channelgroup_list')
    reply(groupRows(world.channelGroups, 'cgid'), 'notifychannelgrouplist')
  },

  tokenuse: ({ world, client, row }) => {
    mustHave(world, client, 'b_virtualserver_token_use')
    const group = world.privilegeKeys.get(row.token ?? '')
    if (group === undefined) throw new Refusal('wrongPrivilegeKey')
    world.privilegeKeys.delete(row.token!)
    client.person.serverGroups.add(group)
    tell([client], 'notifyservergroupclientadded', { clid: client.id, sgid: group, ...invokedBy(null) })
    for (const present of world.clients.values()) {
      if (present.person === client.person) refreshStanding(world, present)
    }
  },
}
