import type { CreateChannelRequest, IncompleteChannel } from '@brondal/shared/channel-edit/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseTreeBigInt } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import { waitAtMost } from '../../session/time-limit.ts'
import { explainTooLong } from './limits.ts'
import { applyNeededPowers, powersIncomplete } from './needed-powers.ts'
import { buildChannelPropertyParams } from './properties.ts'

const ANNOUNCED_WITHIN_MS = 5_000

/** Hear of the channels that we create, while we wait for them. */
const listeners = keptForConnection(() => new Set<(row: NotifyRow) => void>())

/** Answers the new channel when it is there, but asks for less than it should. */
export async function createChannel(
  session: Session,
  { parentChannelId, neededPowers = {}, ...properties }: CreateChannelRequest,
): Promise<IncompleteChannel | null> {
  const { service } = session
  const client = service.requireConnectedClient()
  const parentId = parentChannelId ? parseTreeBigInt(parentChannelId, 'ch-') : 0n
  if (parentId === undefined) throw new Failure('channelEdit.invalidParent')
  const { name } = properties
  const params = { cpid: parentId, ...buildChannelPropertyParams(properties) }
  // It may be announced before the server answers.
  const announced = hearOfNewChannel(session, { parentId, name })
  try {
    await client.execCommand('channelcreate', params).catch(explainTooLong)
    service.pushEvent(t('channelEdit.created', { name }), 'info')
    const powers = Object.entries(neededPowers).filter(([, value]) => value)
    if (powers.length === 0) return null
    const channelId = await announced.id()
    if (channelId === undefined) throw powersIncomplete([t('channelEdit.notAnnounced')])
    return await applyNeededPowers(session, channelId, Object.fromEntries(powers)).then(
      () => null,
      (error) => ({ channelId: `ch-${channelId}`, error: errorMessage(error) }),
    )
  } finally {
    announced.stop()
  }
}

export function noteNewChannel(session: Session, row: NotifyRow): void {
  if (parseInteger(row.invokerid, 0) !== session.service.ownClientId()) return
  for (const hear of listeners(session)) hear(row)
}

function hearOfNewChannel(session: Session, wanted: { parentId: bigint; name: string }) {
  const { promise, resolve } = Promise.withResolvers<void>()
  const waiting = listeners(session)
  let id: bigint | undefined
  function hear(row: NotifyRow) {
    if (row.channel_name !== wanted.name || parseBigIntId(row.cpid) !== wanted.parentId) return
    id = parseBigIntId(row.cid)
    resolve()
  }
  waiting.add(hear)
  return {
    async id() {
      await waitAtMost(ANNOUNCED_WITHIN_MS, promise)
      return id
    },
    stop: () => waiting.delete(hear),
  }
}
