import { Refusal } from '../errors.ts'
import type { Row } from '../link/command-text.ts'
import { refreshStanding } from '../world/clients.ts'
import { PERMISSION_NAMES, permissionId } from '../world/permission-ids.ts'
import { mustHave, mustReach, neededPower } from '../world/permissions.ts'
import { channelNamed, wholeNumber } from '../world/values.ts'
import { refreshView } from '../world/views.ts'
import type { Channel } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

export const channelPermissions: Commands = {
  channelpermlist: (ask) => {
    const channel = channelNamed(ask, ask.row.cid)
    mustHave(ask.world, ask.client, 'b_virtualserver_channel_permission_list', channel)
    if (channel.permissions.size === 0) throw new Refusal('emptyResult')
    const rows = [...channel.permissions].map(([name, { value, negated, skip }]) => ({
      permid: permissionId(name),
      permsid: name,
      permvalue: value,
      permnegated: negated,
      permskip: skip,
    }))
    ask.reply([{ cid: channel.id, ...rows[0]! }, ...rows.slice(1)], 'notifychannelpermlist')
  },

  channeladdperm: (ask) =>
    changePermissions(ask, (channel, name, row) => {
      const value = wholeNumber(row.permvalue, -1, 2 ** 31 - 1)
      // Nobody can give what they do not have: the maker of a channel could else become administrator.
      const limit = name.includes('_needed_') ? 'i_channel_permission_modify_power' : name
      mustReach(ask.world, ask.client, limit, value, channel)
      const [negated, skip] = [row.permnegated === '1', row.permskip === '1']
      channel.permissions.set(name, { value, negated, skip })
    }),

  channeldelperm: (ask) => changePermissions(ask, (channel, name) => channel.permissions.delete(name)),
}

function changePermissions(ask: Ask, change: (channel: Channel, name: string, row: Row) => void): void {
  const { world, client, rows } = ask
  const channel = channelNamed(ask, ask.row.cid)
  const needed = neededPower(channel, 'i_channel_needed_permission_modify_power')
  mustReach(world, client, 'i_channel_permission_modify_power', Math.max(1, needed), channel)
  for (const row of rows) {
    const name = row.permsid ?? PERMISSION_NAMES[Number(row.permid) - 1] ?? ''
    if (!permissionId(name)) throw new Refusal('invalidParameter', { extra: 'permsid' })
    change(channel, name, row)
  }
  for (const present of channel.clients) refreshStanding(world, present)
  for (const viewer of world.clients.values()) refreshView(world, viewer)
}
