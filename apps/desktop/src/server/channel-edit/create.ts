import type { CreateChannelRequest, IncompleteChannel } from '@brondal/shared/channel-edit/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseTreeBigInt } from '../../protocol/values.ts'
import { rememberChannelPassword } from '../../session/joining/wanted-channel.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { waitAtMost } from '../../session/time-limit.ts'
import { explainTooLong } from './limits.ts'
import { applyNeededPowers, neededPowerRows, powersIncomplete } from './needed-powers.ts'
import { buildChannelPropertyParams } from './properties.ts'

const ANNOUNCED_WITHIN_MS = 5_000

/** Hear of the channels that we create, while we wait for them. */
const listeners = keptForConnection(() => new Set<(row: NotifyRow) => void>())

/** Answers the new channel when it is there, but asks for less than it should. */
export async function createChannel(
  session: Session,
  { parentChannelId, neededPowers = {}, ...properties }: CreateChannelRequest,
): Promise<IncompleteChannel | null> {
  const { model, service } = session
  const client = service.requireConnectedClient()
  const parentId = parentChannelId ? parseTreeBigInt(parentChannelId, 'ch-') : 0n
  if (parentId === undefined) throw new Failure('channelEdit.invalidParent')
  const { name, password } = properties
  const powers = Object.fromEntries(Object.entries(neededPowers).filter(([, value]) => value))
  // Not every server takes the powers along, so all of them hear of those once more.
  const params = [
    { cpid: parentId, ...buildChannelPropertyParams(properties) },
    ...neededPowerRows(powers).map(({ row }) => row),
  ]
  // It may be announced before the server answers.
  const announced = hearOfNewChannel(session, { parentId, name })
  void announced.id.then((channelId) => rememberChannelPassword(model, channelId, password))
  await client.execCommand('channelcreate', params).catch((error) => {
    announced.stop()
    explainTooLong(error)
  })
  service.pushEvent(t('channelEdit.created', { name }), 'info')
  if (Object.keys(powers).length === 0) return null
  // However late the channel comes, nobody enters it whom it should keep out.
  const applied = announced.id.then((channelId) =>
    applyNeededPowers(session, channelId, powers).then(
      () => null,
      (error) => ({ channelId: `ch-${channelId}`, error: errorMessage(error) }),
    ),
  )
  await waitAtMost(ANNOUNCED_WITHIN_MS, applied)
  if (!announced.isThere()) throw powersIncomplete([t('channelEdit.notAnnounced')])
  return applied
}

export function noteNewChannel(session: Session, row: NotifyRow): void {
  if (parseInteger(row.invokerid, 0) !== session.service.ownClientId()) return
  for (const hear of listeners(session)) hear(row)
}

function hearOfNewChannel(session: Session, wanted: { parentId: bigint; name: string }) {
  const { promise: id, resolve } = Promise.withResolvers<bigint>()
  const waiting = listeners(session)
  function hear(row: NotifyRow) {
    const isNamedSo = withoutTurns(row.channel_name) === withoutTurns(wanted.name)
    if (!isNamedSo || parseBigIntId(row.cpid) !== wanted.parentId) return
    waiting.delete(hear)
    resolve(parseBigIntId(row.cid))
  }
  waiting.add(hear)
  return { id, isThere: () => !waiting.has(hear), stop: () => waiting.delete(hear) }
}

/** Copied names bring hidden signs for their direction along, and servers leave them out. */
const withoutTurns = (name = '') => name.replace(/\p{Bidi_Control}/gu, '')
