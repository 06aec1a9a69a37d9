import { Refusal } from '../errors.ts'
import type { TemporaryPassword } from '../records/temporary-password.ts'
import { mustHaveAccess } from '../world/joining.ts'
import { logEvent } from '../world/log.ts'
import { may, mustHave } from '../world/permissions.ts'
import { temporaryPasswordsOf } from '../world/temporary-passwords.ts'
import { channelNamed, shortText, wholeNumber } from '../world/values.ts'
import type { Ask, Commands } from './command.ts'

const MOST_PASSWORDS = 100
const LONGEST_SECONDS = 10 * 365 * 24 * 3600

export const temporaryPasswords: Commands = {
  servertemppasswordadd: (ask) => {
    const { world, client, row } = ask
    mustDealWithPasswords(ask)
    const password = row.pw ?? ''
    if (password === '' || password.length > 200) throw new Refusal('invalidParameter', { extra: 'pw' })
    const others = temporaryPasswordsOf(world)
    if (others.some((other) => other.password === password)) throw new Refusal('duplicateEntry')
    if (others.length >= MOST_PASSWORDS) throw new Refusal('invalidParameter', { extra: MOST_PASSWORDS })
    const channel = (row.tcid ?? '0') === '0' ? undefined : channelNamed(ask, row.tcid)
    if (channel) mustHaveAccess(world, client, channel, row.tcpw ?? '')
    const start = Date.now()
    const description = shortText(row.desc, 200)
    world.temporaryPasswords = [
      ...others,
      {
        password,
        description,
        creatorUid: client.person.uid,
        creatorName: client.properties.client_nickname!,
        start,
        end: start + wholeNumber(row.duration, 1, LONGEST_SECONDS) * 1000,
        channelId: channel?.id ?? 0,
        channelPasswordHash: channel?.passwordHash ?? '',
      },
    ]
    logEvent(ask, 'server', 'temporary password created', { description })
  },

  servertemppasswordlist: (ask) => {
    const passwords = passwordsFor(ask)
    if (passwords.length === 0) throw new Refusal('emptyResult')
    const rows = passwords.map((temporary) => ({
      pw_clear: temporary.password,
      desc: temporary.description,
      uid: temporary.creatorUid,
      nickname: temporary.creatorName,
      start: Math.floor(temporary.start / 1000),
      end: Math.floor(temporary.end / 1000),
      tcid: temporary.channelId,
    }))
    ask.reply(rows, 'notifyservertemppasswordlist')
  },

  servertemppassworddel: (ask) => {
    const gone = passwordsFor(ask).find(({ password }) => password === ask.row.pw)
    if (!gone) throw new Refusal('noSuchPassword')
    ask.world.temporaryPasswords = ask.world.temporaryPasswords.filter((other) => other !== gone)
    logEvent(ask, 'server', 'temporary password deleted', { description: gone.description })
  },
}

function mustDealWithPasswords({ world, client }: Ask): void {
  if (may(world, client, 'b_virtualserver_modify_temporary_passwords')) return
  mustHave(world, client, 'b_virtualserver_modify_temporary_passwords_own')
}

/** All, or for some people only their own. */
function passwordsFor(ask: Ask): TemporaryPassword[] {
  const { world, client } = ask
  mustDealWithPasswords(ask)
  const seesAll = may(world, client, 'b_virtualserver_modify_temporary_passwords')
  return temporaryPasswordsOf(world).filter(({ creatorUid }) => seesAll || creatorUid === client.person.uid)
}
