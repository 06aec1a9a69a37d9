/*
 * Ties the names of the requests about bans to the functions that answer them, and hands each the
 * session of its call. It keeps no state and leaves checks to those functions.
 */
import type { ServerSubject } from '../../session/subject.ts'
import { addBan, deleteBan, editBan, listBans } from './bans.ts'
import { listBanTriggers } from './triggers.ts'

export const bans = {
  requests: {
    'connection.listBans': (_, { session }) => listBans(session),
    'connection.listBanTriggers': (request, { session }) => listBanTriggers(session, request),
    'connection.addBan': (ban, { session }) => addBan(session, ban),
    'connection.editBan': (edit, { session }) => editBan(session, edit),
    'connection.deleteBan': ({ banId }, { session }) => deleteBan(session, banId),
  },
} satisfies ServerSubject
