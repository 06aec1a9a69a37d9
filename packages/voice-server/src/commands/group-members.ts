import { Refusal } from '../errors.ts'
import type { Group } from '../records/group.ts'
import type { Person } from '../records/person.ts'
import { mustBeAbleToSee } from '../world/administrators.ts'
import { CHANNEL_GROUP, groupNamed, membersOf, SERVER_GROUP } from '../world/groups.ts'
import { logEvent } from '../world/log.ts'
import { joinServerGroup, leaveServerGroup, setChannelGroup } from '../world/membership.ts'
import { invokedBy, tell } from '../world/notify.ts'
import { personNumbered } from '../world/people.ts'
import { presencesOf, refreshPerson } from '../world/standing.ts'
import { channelNamed } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

export const groupMembers: Commands = {
  servergroupclientlist: ({ world, client, row, reply }) => {
    mustBeAbleToSee(world, client, 'b_virtualserver_servergroup_client_list')
    const group = groupNamed(world, SERVER_GROUP, row.sgid)
    const members = membersOf(world, group)
    if (members.length === 0) throw new Refusal('emptyResult')
    reply(
      members.map(({ databaseId, uid, nickname }) => ({
        sgid: group.id,
        cldbid: databaseId,
        cluid: uid,
        client_nickname: nickname,
      })),
      'notifyservergroupclientlist',
    )
  },

  servergroupaddclient: (ask) => {
    const { person, group } = named(ask)
    // Somebody else may have been quicker.
    if (person.serverGroups.has(group.id)) return
    joinServerGroup(ask.world, ask.client, person, group)
    tellOfMember(ask, 'notifyservergroupclientadded', person, group)
    logEvent(ask, 'permissions', 'group member added', { group: group.name, client: person.nickname })
  },

  servergroupdelclient: (ask) => {
    const { person, group } = named(ask)
    if (!person.serverGroups.has(group.id)) return
    leaveServerGroup(ask.world, ask.client, person, group)
    tellOfMember(ask, 'notifyservergroupclientdeleted', person, group)
    logEvent(ask, 'permissions', 'group member removed', { group: group.name, client: person.nickname })
  },

  setclientchannelgroup: (ask) => {
    const { world, client, row } = ask
    const channel = channelNamed(ask, row.cid)
    const person = personNumbered(world, row.cldbid)
    const group = groupNamed(world, CHANNEL_GROUP, row.cgid)
    setChannelGroup(world, client, person, channel, group)
    for (const present of presencesOf(world, person)) {
      const news = { clid: present.id, cid: channel.id, cgid: group.id, ...invokedBy(client) }
      tell([present], 'notifyclientchannelgroupchanged', news)
    }
    refreshPerson(world, person)
    logEvent(ask, 'permissions', 'channel group set', {
      group: group.name,
      client: person.nickname,
      channel: channel.properties.channel_name!,
    })
  },
}

function named({ world, row }: Ask): { person: Person; group: Group } {
  return { person: personNumbered(world, row.cldbid), group: groupNamed(world, SERVER_GROUP, row.sgid) }
}

function tellOfMember({ world, client }: Ask, notification: string, person: Person, { id }: Group): void {
  for (const present of presencesOf(world, person)) {
    tell([present], notification, { clid: present.id, sgid: id, ...invokedBy(client) })
  }
  refreshPerson(world, person)
}
