import { Refusal } from '../errors.ts'
import { isAskedByChannels, permissionId, permissionName } from '../permission-ids.ts'
import type { Permissions } from '../records/permission.ts'
import { mustBeAbleToSee, needsNoPower } from '../world/administrators.ts'
import { changePermissions, restorePermissions } from '../world/change-permissions.ts'
import { withDescendants } from '../world/channels.ts'
import { logEvent } from '../world/log.ts'
import { everywhere } from '../world/no-way-up.ts'
import { spenderOf } from '../world/people.ts'
import {
  channelGroupSubject,
  channelSubject,
  personInChannelSubject,
  personSubject,
  type Subject,
  serverGroupSubject,
} from '../world/permission-subjects.ts'
import { isMore, may, mustHavePower, mustReach, neededPower } from '../world/permissions.ts'
import { wholeNumber } from '../world/values.ts'
import type { Channel } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

const VIEW = 'i_channel_needed_view_power'
/** In new channels. Whoever has hundreds may still show them. */
const MOST_FOR_SHOWING = 50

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
  const asksForLess = isMore(neededPower(subject, VIEW), neededPower({ permissions: changed }, VIEW))
  if ('cid' in subject.ids && asksForLess) payForShowing(ask, subject.author.channel)
  changePermissions(world, subject, changed, names)
}

/**
 * What comes into view again is told to everybody, as new channels are. People try out what others see, so it costs half
 * as much, and hiding it nothing.
 */
function payForShowing({ world, client }: Ask, channel: Channel): void {
  if (!world.clients.values().some(({ hidden }) => hidden.has(channel))) return
  const price = Math.min(MOST_FOR_SHOWING, withDescendants(channel).length / 2)
  const isTooMuch = !world.newChannels(spenderOf(client)).spend(price)
  if (isTooMuch && !may(world, client, 'b_client_ignore_antiflood')) throw new Refusal('flooding')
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
