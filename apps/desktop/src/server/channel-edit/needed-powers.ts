/*
 * Reads and writes the powers that people need for a channel, and remembers them for each
 * connection. Loading replaces what is known by the server's list, while applying adds each power
 * as soon as it is accepted. Creating and editing share the same rows, whose order follows
 * NEEDED_POWERS.
 */
import type { ChannelNeededPowers } from '@brondal/shared/channel-edit/records.ts'
import {
  EMPTY_NEEDED_POWERS,
  NEEDED_POWER_PERMISSIONS,
  NEEDED_POWERS,
} from '@brondal/shared/channels/needed-powers.ts'
import { Failure } from '../../i18n/failure.ts'
import { errorMessage, isNoModificationError } from '../../protocol/errors.ts'
import { parseInteger } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/**
 * Keeps the message short: of six refusals, it shows the first four.
 */
const MOST_REASONS = 4

const knownPowers = keptForConnection(() => new Map<bigint, ChannelNeededPowers>())

export const knownNeededPowers = (session: Session, channelId: bigint): ChannelNeededPowers =>
  knownPowers(session).get(channelId) ?? EMPTY_NEEDED_POWERS

/** Where the server keeps them from us, we know at least what we have set ourselves. */
export async function loadNeededPowers(session: Session, channelId: bigint): Promise<ChannelNeededPowers> {
  const options = { notifications: ['notifychannelpermlist'], switches: ['permsid'] }
  const rows = await session.service
    .execCommandCollectingNotifies('channelpermlist', { cid: channelId }, options)
    .catch(() => undefined)
  // Only a failed request ends here. An empty list is an answer, and sets every power to 0.
  if (!rows) return knownNeededPowers(session, channelId)
  // Rows are found by the name of their permission, which comes in one of two fields.
  const values = new Map(
    rows.map((row) => [row.permsid ?? row.permname, parseInteger(row.permvalue ?? row.value, 0)]),
  )
  const powers = Object.fromEntries(
    NEEDED_POWERS.map((power) => [power, values.get(NEEDED_POWER_PERMISSIONS[power]) ?? 0]),
  ) as ChannelNeededPowers
  knownPowers(session).set(channelId, powers)
  return powers
}

/** The given powers as servers take them. */
export const neededPowerRows = (powers: Partial<ChannelNeededPowers>) =>
  NEEDED_POWERS.flatMap((power) => {
    // Undefined means not named and yields no row, while 0 is a value and is sent. `| 0` cuts to a
    // signed 32-bit number: 2.5 becomes 2, and 4294967295 becomes -1.
    const value = powers[power]
    // Servers hold permissions in 32 bits.
    const row = { permsid: NEEDED_POWER_PERMISSIONS[power], permvalue: (value ?? 0) | 0 }
    return value === undefined ? [] : { power, row: { ...row, permnegated: false, permskip: false } }
  })

/** Writes the given powers. One that is refused keeps none of the others back. */
export async function applyNeededPowers(
  session: Session,
  channelId: bigint,
  powers: Partial<ChannelNeededPowers>,
): Promise<void> {
  const client = session.service.requireConnectedClient()
  const refusals: string[] = []
  // One command for each power, so that a refusal can be told by the name of its permission.
  for (const { power, row } of neededPowerRows(powers)) {
    try {
      await client.execCommand('channeladdperm', { cid: channelId, ...row })
    } catch (error) {
      // An unchanged value is as good as a written one, and is noted below. A refused one skips
      // that, so that it is not taken for set.
      if (!isNoModificationError(error)) {
        refusals.push(`${row.permsid}: ${errorMessage(error)}`)
        continue
      }
    }
    // Makes a new object, because the known one may be the shared EMPTY_NEEDED_POWERS. The value
    // noted is the one sent, after the cut to 32 bits.
    knownPowers(session).set(channelId, { ...knownNeededPowers(session, channelId), [power]: row.permvalue })
  }
  if (refusals.length > 0) throw powersIncomplete(refusals)
}

/** The channel itself is as people want it. */
export const powersIncomplete = (reasons: string[]) =>
  new Failure('channelEdit.powersIncomplete', { reasons: reasons.slice(0, MOST_REASONS).join('\n') })
