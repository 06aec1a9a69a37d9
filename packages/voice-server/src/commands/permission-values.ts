import { Refusal } from '../errors.ts'
import { isAskedByChannels, permissionId, permissionName } from '../permission-ids.ts'
import type { Permissions } from '../records/permission.ts'
import { mustBeAbleToSee, needsNoPower } from '../world/administrators.ts'
import { changePermissions, restorePermissions } from '../world/change-permissions.ts'
import { logEvent } from '../world/log.ts'
import { everywhere } from '../world/no-way-up.ts'
import {
  channelGroupSubject,
  channelSubject,
  personInChannelSubject,
  personSubject,
  type Subject,
  serverGroupSubject,
} from '../world/permission-subjects.ts'
import { may, mustHavePower, mustReach } from '../world/permissions.ts'
import { wholeNumber } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

export const permissionValues: Commands = {
  servergrouppermlist: (ask) => list(ask, serverGroupSubject(ask), 'notifyservergrouppermlist'),
  servergroupaddperm: (ask) => set(ask, serverGroupSubject(ask)),
  servergroupdelperm: (ask) => remove(ask, serverGroupSubject(ask)),

  channelgrouppermlist: (ask) => list(ask, channelGroupSubject(ask), 'notifychannelgrouppermlist'),
  channelgroupaddperm: (ask) => set(ask, channelGroupSubject(ask)),
  channelgroupdelperm: (ask) => remove(ask, channelGroupSubject(ask)),

  channelpermlist: (ask) => list(ask, channelSubject(ask), 'notifychannelpermlist'),
  channeladdperm: (ask) => set(ask, channelSubject(ask)),
  channeldelperm: (ask) => remove(ask, channelSubject(ask)),

  clientpermlist: (ask) => list(ask, personSubject(ask), 'notifyclientpermlist'),
  clientaddperm: (ask) => set(ask, personSubject(ask)),
  clientdelperm: (ask) => remove(ask, personSubject(ask)),

  channelclientpermlist: (ask) => list(ask, personInChannelSubject(ask), 'notifychannelclientpermlist'),
  channelclientaddperm: (ask) => set(ask, personInChannelSubject(ask)),
  channelclientdelperm: (ask) => remove(ask, personInChannelSubject(ask)),
}

function list({ world, reply }: Ask, subject: Subject, notification: string): void {
  mustBeAbleToSee(world, subject.author, subject.viewRight)
  const rows = [...subject.permissions].map(([name, { value, negated, skip }]) => ({
    permid: permissionId(name),
    permsid: name,
    permvalue: value,
    permnegated: negated,
    permskip: skip,
  }))
  if (rows.length === 0) throw new Refusal('emptyResult')
  reply([{ ...subject.ids, ...rows[0]! }, ...rows.slice(1)], notification)
}

function set(ask: Ask, subject: Subject): void {
  const entries = ask.rows.map(({ permvalue, permnegated, permskip }) => ({
    // Half of all icons have negative numbers.
    value: wholeNumber(permvalue, -(2 ** 31), 2 ** 31 - 1),
    negated: permnegated === '1',
    skip: permskip === '1',
  }))
  change(ask, subject, (changed, name, row) => changed.set(name, entries[row]!))
  const [{ value } = { value: 0 }] = entries
  logEvent(ask, 'permissions', 'permission set', {
    ...subject.label,
    permission: namesIn(ask).join(' '),
    value,
  })
}

function remove(ask: Ask, subject: Subject): void {
  change(ask, subject, (changed, name) => changed.delete(name))
  logEvent(ask, 'permissions', 'permission removed', { ...subject.label, permission: namesIn(ask).join(' ') })
}

function change(
  ask: Ask,
  subject: Subject,
  apply: (changed: Permissions, name: string, row: number) => void,
): void {
  const { world, client } = ask
  const names = namesIn(ask)
  const changed = new Map(subject.permissions)
  for (const [row, name] of names.entries()) apply(changed, name, row)
  if (needsNoPower(client.person, subject, changed, names)) {
    restorePermissions(world, subject, changed, names)
    return
  }
  for (const name of names) mustReachGrant(ask, subject, name)
  changePermissions(world, subject, changed, names)
}

function namesIn({ rows }: Ask): string[] {
  const names = rows.map(({ permsid, permid }) => permsid ?? permissionName(Number(permid)))
  if (!names.every(permissionId)) throw new Refusal('invalidParameter', { extra: 'permsid' })
  return names
}

function mustReachGrant({ world, client }: Ask, { power, author, grant }: Subject, name: string): void {
  const holder = everywhere(world, client)
  const needed = may(world, holder, 'b_permission_modify_power_ignore') ? 0 : grant(name)
  // Whoever rules a channel says what it asks of people. The rest would reach beyond it, to whoever looks in.
  const isAsked = power === 'i_channel_permission_modify_power' && isAskedByChannels(name)
  if (isAsked) mustReach(world, author, power, needed)
  else mustHavePower(world, holder, 'i_permission_modify_power', needed)
}
