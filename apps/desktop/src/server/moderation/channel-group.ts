/*
 * Puts a client into a channel group for one channel with a single server command, then reports it
 * as an event.
 */
import type { SetClientChannelGroupRequest } from '@brondal/shared/moderation/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** What somebody is in a channel, as long as nobody changes it again. */
export async function setClientChannelGroup(
  { service }: Session,
  { clientDatabaseId, channelGroupId, channelId }: SetClientChannelGroupRequest,
): Promise<void> {
  const cid = parseTreeBigInt(channelId, 'ch-')
  if (cid === undefined) throw new Failure('channels.invalid')
  // The command takes the database id of the client, not its connection id. A refusal rejects
  // here, so no success is reported.
  await service
    .requireConnectedClient()
    .execCommand('setclientchannelgroup', { cldbid: clientDatabaseId, cgid: channelGroupId, cid })
  service.pushEvent(t('moderation.channelGroupSet'), 'info')
}
