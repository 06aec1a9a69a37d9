import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

/** Whoever is in the channel, or in one below it, does not stop that: the server moves them. */
export async function deleteChannel({ service }: Session, treeId: string): Promise<void> {
  const client = service.requireConnectedClient()
  const channelId = parseTreeBigInt(treeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  const name = service.resolveChannelLogName(channelId)
  await client.execCommand('channeldelete', { cid: channelId, force: true })
  service.pushEvent(t('channelEdit.deleted', { name }), 'info')
}
