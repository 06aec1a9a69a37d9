import { Refusal } from '../errors.ts'
import { complain, complaintsOf } from '../world/complaints.ts'
import { logEvent } from '../world/log.ts'
import { everywhere } from '../world/no-way-up.ts'
import { tellLongList } from '../world/notify.ts'
import { personNumbered } from '../world/people.ts'
import { may, mustHave, mustReachClient } from '../world/permissions.ts'
import { filledText } from '../world/values.ts'
import type { Commands } from './command.ts'

export const complaints: Commands = {
  complainadd: (ask) => {
    const { world, client, row } = ask
    const person = personNumbered(world, row.tcldbid)
    if (person === client.person) throw new Refusal('invalidParameter', { extra: 'tcldbid' })
    mustReachClient(world, client, everywhere(world, { person }), 'i_client_complain_power')
    const message = filledText(row.message, 'message', 2000)
    logEvent(ask, 'client', 'complaint added', { client: person.nickname })
    complain(world, client, person, message)
  },

  complainlist: async ({ world, client, row }) => {
    mustHave(world, client, 'b_client_complain_list')
    const about = complaintsOf(world).filter(
      ({ targetId }) => row.tcldbid === undefined || String(targetId) === row.tcldbid,
    )
    if (about.length === 0) throw new Refusal('emptyResult')
    const rows = about.map(({ targetId, targetName, fromId, fromName, message, createdAt }) => ({
      tcldbid: targetId,
      tname: targetName,
      fcldbid: fromId,
      fname: fromName,
      message,
      timestamp: Math.floor(createdAt / 1000),
    }))
    await tellLongList(client, 'notifycomplainlist', rows)
  },

  complaindel: (ask) => {
    const { world, client, row } = ask
    const isOwn = row.fcldbid === String(client.person.databaseId)
    if (!isOwn || !may(world, client, 'b_client_complain_delete_own')) {
      mustHave(world, client, 'b_client_complain_delete')
    }
    const complaint = complaintsOf(world).find(
      ({ targetId, fromId }) => String(targetId) === row.tcldbid && String(fromId) === row.fcldbid,
    )
    if (!complaint) throw new Refusal('noSuchComplaint')
    world.complaints = world.complaints.filter((other) => other !== complaint)
    logEvent(ask, 'client', 'complaint deleted', { client: complaint.targetName })
  },

  complaindelall: (ask) => {
    const { world, client, row } = ask
    mustHave(world, client, 'b_client_complain_delete')
    const person = personNumbered(world, row.tcldbid)
    world.complaints = world.complaints.filter(({ targetId }) => targetId !== person.databaseId)
    logEvent(ask, 'client', 'complaints deleted', { client: person.nickname })
  },
}
