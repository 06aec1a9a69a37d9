import { randomBytes } from 'node:crypto'
import { Refusal } from '../errors.ts'
import type { QueryLogin } from '../records/query-login.ts'
import { logEvent } from '../world/log.ts'
import { personNumbered } from '../world/people.ts'
import { may, mustHave } from '../world/permissions.ts'
import { filledText } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

const MOST_LOGINS = 500

/** Tools would log in with these. Nothing here listens to tools yet, so the password is not even kept. */
export const queryLogins: Commands = {
  querycreate: (ask) => {
    const { world, client, row, reply } = ask
    const person = row.cldbid === undefined ? client.person : personNumbered(world, row.cldbid)
    mustHave(world, client, row.cldbid === undefined ? 'b_client_query_create_own' : 'b_client_query_create')
    const name = filledText(row.client_login_name, 'client_login_name', 64)
    if (world.queryLogins.some((login) => login.name === name)) throw new Refusal('queryLoginExists')
    if (world.queryLogins.length >= MOST_LOGINS) throw new Refusal('invalidParameter', { extra: MOST_LOGINS })
    world.queryLogins = [...world.queryLogins, { name, uid: person.uid }]
    const client_login_password = randomBytes(12).toString('base64url')
    reply({ client_login_name: name, client_login_password }, 'notifyquerycreated')
    logEvent(ask, 'query', 'query login created', { login: name })
  },

  querylist: (ask) => {
    const logins = loginsFor(ask, 'list')
    if (logins.length === 0) throw new Refusal('emptyResult')
    ask.reply(
      logins.map(({ name, uid }) => ({ client_login_name: name, client_unique_identifier: uid })),
      'notifyquerylist',
    )
  },

  querydelete: (ask) => {
    const gone = loginsFor(ask, 'delete').find(({ name }) => name === ask.row.client_login_name)
    if (!gone) throw new Refusal('noSuchQueryLogin')
    ask.world.queryLogins = ask.world.queryLogins.filter((other) => other !== gone)
    logEvent(ask, 'query', 'query login deleted', { login: gone.name })
  },
}

/** All, or for some people only their own. */
function loginsFor({ world, client }: Ask, act: 'list' | 'delete'): readonly QueryLogin[] {
  if (may(world, client, `b_client_query_${act}`)) return world.queryLogins
  mustHave(world, client, `b_client_query_${act}_own`)
  return world.queryLogins.filter(({ uid }) => uid === client.person.uid)
}
