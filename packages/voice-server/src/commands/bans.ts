import { isIP } from 'node:net'
import { bannableAddress } from '@brondal/serving/addresses.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Ban } from '../records/ban.ts'
import { activeBans, addBan, banText, durationOf, whomItMeans, whomItStops } from '../world/bans.ts'
import { Reason } from '../world/client-rows.ts'
import { removeClient } from '../world/clients.ts'
import { isBot } from '../world/head-count.ts'
import { logEvent } from '../world/log.ts'
import { everywhere } from '../world/no-way-up.ts'
import { type Holder, may, mustHave, mustReach, mustReachClient } from '../world/permissions.ts'
import { clientNamed, filledText, shortText, wholeNumber } from '../world/values.ts'
import type { Client, World } from '../world/world.ts'
import type { Ask, Commands } from './command.ts'

export const bans: Commands = {
  /** Bans somebody who is here, or whom people remember by the unique id. */
  banclient: (ask) => {
    const { world, row } = ask
    const uid = row.uid ? shortText(row.uid, 100) : clientNamed(world, row).person.uid
    const targets = [...world.clients.values()].filter(({ person }) => person.uid === uid)
    const terms = readTerms(ask)
    mustReachAll(ask, targets, uid)
    if (targets.some(isBot)) throw new Refusal('botStays')
    mustStopSomebody(ask, targets, uid)
    const address = targets.map((target) => bannableAddress(target.address)).find(Boolean)
    banAndThrowOut(ask, { uid, ...(address && { address }), ...terms }, targets)
  },

  banadd: (ask) => {
    const { world, client, row } = ask
    const whom = readWhom(ask, row)
    const terms = readTerms(ask)
    const isKnown = (other: Ban) =>
      other.name === whom.name &&
      other.uid === whom.uid &&
      other.address === whom.address &&
      other.reason === terms.reason &&
      durationOf(other) === terms.seconds
    if (activeBans(world).some(isKnown)) throw new Refusal('duplicateEntry')
    // Whoever bans stays, and can take a mistake back.
    const targets = whomItStops(world, whom).filter(({ person }) => person !== client.person)
    mustReachAll(ask, targets, whom.uid)
    // Others may come from the same address.
    if (!whom.address) mustStopSomebody(ask, whomItMeans(world, whom), whom.uid)
    banAndThrowOut(ask, { ...whom, ...terms }, targets)
  },

  bandel: (ask) => {
    const { world, client, row } = ask
    const ban = banNamed(ask, row)
    const isOwn = ban.invokerUid === client.person.uid && may(world, client, 'b_client_ban_delete_own')
    if (!isOwn) mustHave(world, client, 'b_client_ban_delete')
    world.bans = world.bans.filter((other) => other !== ban)
    logEvent(ask, 'client', 'ban removed', { for: describe(ban) })
  },

  banlist: ({ world, client, reply }) => {
    mustHave(world, client, 'b_client_ban_list')
    const rows = activeBans(world).map((ban) => ({
      banid: ban.id,
      ...(ban.name && { name: ban.name }),
      ...(ban.uid && { uid: ban.uid, lastnickname: world.people.get(ban.uid)?.nickname ?? '' }),
      ...(ban.address && { ip: ban.address }),
      reason: ban.reason,
      invokername: ban.invokerName,
      invokeruid: ban.invokerUid,
      created: Math.floor(ban.createdAt / 1000),
      duration: durationOf(ban),
    }))
    if (rows.length === 0) throw new Refusal('emptyResult')
    reply(rows, 'notifybanlist')
  },

  /** Whom a ban has kept out, the last one first. */
  bantriggerlist: (ask) => {
    const { world, client, row, reply } = ask
    mustHave(world, client, 'b_client_ban_trigger_list')
    const { id } = banNamed(ask, row)
    const from = wholeNumber(row.offset ?? '0')
    const attempts = world.stoppedAttempts
      .filter(({ banId }) => banId === id)
      .reverse()
      .slice(from, from + wholeNumber(row.limit ?? '100', 1, 500))
    if (attempts.length === 0) throw new Refusal('emptyResult')
    const showsAddress = may(world, client, 'b_client_remoteaddress_view')
    reply(
      attempts.map(({ nickname, uid, address, timestamp }) => ({
        client_nickname: nickname,
        client_unique_identifier: uid,
        client_hardware_identifier: '',
        connection_client_ip: showsAddress ? address : '',
        timestamp,
      })),
      'notifybantriggerlist',
    )
  },
}

function banNamed({ world }: Ask, { banid }: Row): Ban {
  const ban = activeBans(world).find(({ id }) => String(id) === banid)
  if (!ban) throw new Refusal('noSuchBan')
  return ban
}

function readWhom({ world, client }: Ask, { name, uid, ip }: Row): Pick<Ban, 'name' | 'uid' | 'address'> {
  if (!name && !uid && !ip) throw new Refusal('invalidParameter', { extra: 'name' })
  if (name) mustHave(world, client, 'b_client_ban_name')
  if (ip) mustHave(world, client, 'b_client_ban_ip')
  if (ip && !isIP(ip)) throw new Refusal('invalidParameter', { extra: 'ip' })
  return {
    ...(name && { name: filledText(name, 'name', 30) }),
    ...(uid && { uid: filledText(uid, 'uid', 100) }),
    ...(ip && { address: ip }),
  }
}

function readTerms({ world, client, row }: Ask) {
  mustHave(world, client, 'b_client_ban_create')
  const seconds = wholeNumber(row.time ?? '0')
  // 0 seconds stand for ever, which only an unlimited right covers.
  mustReach(world, client, 'i_client_ban_max_bantime', seconds || -1)
  return {
    seconds,
    reason: shortText(row.banreason, 255),
    invokerName: client.properties.client_nickname!,
    invokerUid: client.person.uid,
  }
}

/** People are protected from a ban also while they are away. */
function mustReachAll({ world, client }: Ask, targets: Client[], uid = ''): void {
  for (const holder of alsoAway(world, targets, uid))
    mustReachClient(world, client, holder, 'i_client_ban_power')
}

/** Whoever ignores bans would walk back in, and nobody would know why. */
function mustStopSomebody({ world }: Ask, targets: Client[], uid = ''): void {
  const holders = alsoAway(world, targets, uid)
  if (holders.length > 0 && holders.every((holder) => may(world, holder, 'b_client_ignore_bans')))
    throw new Refusal('ignoresBans')
}

function alsoAway(world: World, targets: Client[], uid: string): Holder[] {
  const person = world.people.get(uid)
  return person ? [...targets, everywhere(world, { person })] : targets
}

function banAndThrowOut(ask: Ask, added: Parameters<typeof addBan>[1], targets: Client[]): void {
  const { world, client, reply } = ask
  const ban = addBan(world, added)
  reply({ banid: ban.id })
  logEvent(ask, 'client', 'ban added', { for: describe(ban), reason: ban.reason })
  const cause = { reason: Reason.ban, invoker: client, message: ban.reason || banText(ban) }
  for (const target of targets) removeClient(world, target, cause)
}

const describe = ({ name, uid, address }: Ban): string => [name, uid, address].filter(Boolean).join(' ')
