import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { PERMISSION_NAMES } from '../permission-ids.ts'
import type { Person } from '../records/person.ts'
import { logEvent } from '../world/log.ts'
import { mustReachMember } from '../world/membership.ts'
import { changeRights, everywhere, mustReachPeople } from '../world/no-way-up.ts'
import { forgetPerson, isAdministrator, newPerson, personNumbered } from '../world/people.ts'
import { may, mustHave } from '../world/permissions.ts'
import { presencesOf } from '../world/standing.ts'
import { wholeNumber } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

/** Everybody whom the server remembers. */
export const clientDatabase: Commands = {
  clientdblist: (ask) => {
    const { world, client, row, reply } = ask
    mustHave(world, client, 'b_virtualserver_client_dblist')
    const start = wholeNumber(row.start ?? '0')
    const count = wholeNumber(row.duration ?? '200', 1, 200)
    const people = [...world.people.values()].slice(start, start + count)
    if (people.length === 0) throw new Refusal('emptyResult')
    reply(people.map(rowFor(ask)), 'notifyclientdblist')
  },

  clientdbfind: ({ world, client, row, switches, reply }) => {
    mustHave(world, client, 'b_virtualserver_client_dbsearch')
    const pattern = (row.pattern ?? '').trim().toLowerCase()
    const byUid = switches.includes('uid')
    const found = [...world.people.values()].filter(({ uid, nickname }) =>
      (byUid ? uid : nickname).toLowerCase().includes(pattern),
    )
    if (pattern === '' || found.length === 0) throw new Refusal('emptyResult')
    reply(
      found.map(({ databaseId }) => ({ cldbid: databaseId })),
      'notifyclientdbfind',
    )
  },

  clientdbinfo: (ask) => {
    mustHave(ask.world, ask.client, 'b_virtualserver_client_dbinfo')
    const person = ask.world.people.values().find(({ databaseId }) => String(databaseId) === ask.row.cldbid)
    if (!person) throw new Refusal('emptyResult')
    ask.reply(rowFor(ask)(person), 'notifyclientdbinfo')
  },

  /** With somebody go their groups and rights, so one must be allowed to take those. They come back as a stranger. */
  clientdbdelete: (ask) => {
    const { world, client, row } = ask
    mustHave(world, client, 'b_client_delete_dbproperties')
    const person = personNumbered(world, row.cldbid)
    if (presencesOf(world, person).length > 0) throw new Refusal('clientIsHere')
    for (const id of person.serverGroups) {
      const group = world.serverGroups.get(id)
      if (group) mustReachMember(world, client, person, group)
    }
    if (!isAdministrator(client.person)) mustReachPeople(world, everywhere(world, client), [person])
    const before = { ...person }
    changeRights(world, everywhere(world, client), {
      names: PERMISSION_NAMES,
      people: [person],
      make: () => void Object.assign(person, newPerson(person.uid)),
      undo: () => void Object.assign(person, before),
    })
    forgetPerson(world, person.uid)
    world.offlineMessages = world.offlineMessages.filter(({ recipientUid }) => recipientUid !== person.uid)
    world.complaints = world.complaints.filter(({ targetId }) => targetId !== before.databaseId)
    logEvent(ask, 'client', 'client deleted from database', { client: before.nickname })
  },

  clientgetdbidfromuid: ({ world, row, reply }) => {
    const { uid, databaseId } = personKnownAs(world.people, row.cluid)
    reply({ cluid: uid, cldbid: databaseId })
  },

  clientgetnamefromuid: ({ world, row, reply }) => {
    const { uid, databaseId, nickname } = personKnownAs(world.people, row.cluid)
    reply({ cluid: uid, cldbid: databaseId, name: nickname }, 'notifyclientnamefromuid')
  },
}

function personKnownAs(people: Map<string, Person>, uid = ''): Person {
  const person = people.get(uid)
  if (!person) throw new Refusal('emptyResult')
  return person
}

function rowFor({ world, client }: Ask): (person: Person) => RowOut {
  const showsAddress = may(world, client, 'b_client_remoteaddress_view')
  return (person) => ({
    cldbid: person.databaseId,
    client_unique_identifier: person.uid,
    client_nickname: person.nickname,
    client_created: Math.floor(person.createdAt / 1000),
    client_lastconnected: Math.floor(person.lastConnectedAt / 1000),
    client_totalconnections: person.connections,
    client_description: person.description,
    ...(showsAddress && { client_lastip: person.lastAddress }),
  })
}
