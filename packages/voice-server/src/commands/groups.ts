import { record } from '@brondal/serving/records/record.ts'
import { Refusal } from '../errors.ts'
import type { Group } from '../records/group.ts'
import { mustBeAbleToSee } from '../world/administrators.ts'
import { changePermissions } from '../world/change-permissions.ts'
import { GroupType, ServerGroup } from '../world/default-groups.ts'
import {
  CHANNEL_GROUP,
  type GroupKind,
  groupNamed,
  groupRows,
  SERVER_GROUP,
  tellGroups,
} from '../world/groups.ts'
import { logEvent } from '../world/log.ts'
import { mustReachGroup } from '../world/membership.ts'
import { changeRights, everywhere, mustHaveAll } from '../world/no-way-up.ts'
import { channelGroupSubject, type Subject, serverGroupSubject } from '../world/permission-subjects.ts'
import { mustHave } from '../world/permissions.ts'
import { forgetKeysOf } from '../world/privilege-keys.ts'
import { refreshStanding } from '../world/standing.ts'
import { filledText, wholeNumber } from '../world/values.ts'
import { nextId } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const MOST_GROUPS = 500
const MOST_NAME_CHARACTERS = 100

export const groups: Commands = {
  servergrouplist: (ask) => list(ask, SERVER_GROUP),
  servergroupadd: (ask) => add(ask, SERVER_GROUP),
  servergrouprename: (ask) => rename(ask, SERVER_GROUP),
  servergroupdel: (ask) => remove(ask, SERVER_GROUP),
  /** Into a new group, or over the permissions of one that there is. */
  servergroupcopy: (ask) => {
    const { ssgid, tsgid = '0' } = ask.row
    const source = groupNamed(ask.world, SERVER_GROUP, ssgid)
    if (tsgid === '0') add(ask, SERVER_GROUP, source)
    else copyOnto(ask, source, serverGroupSubject({ ...ask, row: { sgid: tsgid } }))
  },

  channelgrouplist: (ask) => list(ask, CHANNEL_GROUP),
  channelgroupadd: (ask) => add(ask, CHANNEL_GROUP),
  channelgrouprename: (ask) => rename(ask, CHANNEL_GROUP),
  channelgroupdel: (ask) => remove(ask, CHANNEL_GROUP),
  channelgroupcopy: (ask) => {
    const { scgid, tcgid = '0' } = ask.row
    const source = groupNamed(ask.world, CHANNEL_GROUP, scgid)
    if (tcgid === '0') add(ask, CHANNEL_GROUP, source)
    else copyOnto(ask, source, channelGroupSubject({ ...ask, row: { cgid: tcgid } }))
  },
}

function list({ world, client, reply }: Ask, kind: GroupKind): void {
  mustBeAbleToSee(world, client, `b_virtualserver_${kind.right}_list`)
  reply(groupRows(world, kind), `notify${kind.right}list`)
}

function add(ask: Ask, kind: GroupKind, source?: Group): void {
  const { world, client, row } = ask
  mustHave(world, client, `b_virtualserver_${kind.right}_create`)
  const name = filledText(row.name, 'name', MOST_NAME_CHARACTERS)
  const type = wholeNumber(row.type ?? String(GroupType.normal), 0, GroupType.query)
  mustDealWithType(ask, type)
  if (world[kind.groups].size >= MOST_GROUPS) throw new Refusal('invalidParameter', { extra: MOST_GROUPS })
  if (source) mustHaveAll(world, everywhere(world, client), source.permissions)
  const id = nextId(world, kind.counted)
  world[kind.groups].set(id, record({ id, name, type, permissions: new Map(source?.permissions) }))
  tellGroups(world, kind)
  logEvent(ask, 'permissions', 'group created', { group: name, ...(source && { like: source.name }) })
}

function copyOnto(ask: Ask, source: Group, target: Subject): void {
  if (target.permissions === source.permissions) throw new Refusal('noModifications')
  // All administrators would lose what the other group does not have.
  if (target.ids.sgid === ServerGroup.admin) throw new Refusal('groupIsNoCopy')
  const names = new Set([...target.permissions.keys(), ...source.permissions.keys()])
  changePermissions(ask.world, target, new Map(source.permissions), [...names])
  logEvent(ask, 'permissions', 'permissions copied', { ...target.label, from: source.name })
}

function rename(ask: Ask, kind: GroupKind): void {
  const group = groupToChange(ask, kind)
  const name = filledText(ask.row.name, 'name', MOST_NAME_CHARACTERS)
  logEvent(ask, 'permissions', 'group renamed', { group: group.name, to: name })
  group.name = name
  tellGroups(ask.world, kind)
}

function remove(ask: Ask, kind: GroupKind): void {
  const { world, client } = ask
  mustHave(world, client, `b_virtualserver_${kind.right}_delete`)
  const group = groupToChange(ask, kind)
  if (isIndispensable(ask, kind, group)) throw new Refusal('groupStays')
  const names = [...group.permissions.keys()]
  const old = world[kind.groups]
  changeRights(world, everywhere(world, client), {
    names,
    make() {
      world[kind.groups] = new Map([...old].filter(([id]) => id !== group.id))
    },
    undo() {
      world[kind.groups] = old
    },
  })
  for (const { serverGroups, channelGroups } of world.people.values()) {
    if (kind === SERVER_GROUP) serverGroups.delete(group.id)
    else for (const [channelId, id] of channelGroups) if (id === group.id) channelGroups.delete(channelId)
  }
  forgetKeysOf(world, kind, group.id)
  for (const present of world.clients.values()) refreshStanding(world, present, names)
  tellGroups(world, kind)
  logEvent(ask, 'permissions', 'group deleted', { group: group.name })
}

function groupToChange(ask: Ask, kind: GroupKind): Group {
  const group = groupNamed(ask.world, kind, ask.row[kind.id])
  mustDealWithType(ask, group.type)
  mustReachGroup(ask.world, everywhere(ask.world, ask.client), kind, group, 'modify_power')
  return group
}

function mustDealWithType({ world, client }: Ask, type: number): void {
  if (type === GroupType.template) mustHave(world, client, 'b_serverinstance_modify_templates')
  if (type === GroupType.query) mustHave(world, client, 'b_serverinstance_modify_querygroup')
}

/** Somebody has to be able to rule the server, and newcomers and makers of channels belong somewhere. */
function isIndispensable({ world }: Ask, kind: GroupKind, { id }: Group): boolean {
  const { properties } = world
  if (kind === SERVER_GROUP)
    return id === ServerGroup.admin || String(id) === properties.virtualserver_default_server_group
  return [
    properties.virtualserver_default_channel_group,
    properties.virtualserver_default_channel_admin_group,
  ].includes(String(id))
}
