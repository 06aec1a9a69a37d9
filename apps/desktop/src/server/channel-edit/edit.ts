/*
 * Sends the changed properties of a channel in one command, then its needed powers, and brings the
 * local state in line. The password and the shown entry are updated only after the command, so a
 * refusal leaves them as they were. If powers are refused, the properties stay saved, but the
 * sound and the closing event are left out.
 */
import type { EditChannelRequest } from '@brondal/shared/channel-edit/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { isNoModificationError } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import { rememberChannelPassword } from '../../session/joining/wanted-channel.ts'
import type { Session } from '../../session/session.ts'
import { explainTooLong } from './limits.ts'
import { applyNeededPowers } from './needed-powers.ts'
import { buildChannelPropertyParams } from './properties.ts'

/** Changes what the request names, and nothing else. */
export async function editChannel(
  session: Session,
  { channelId: treeId, neededPowers, ...changes }: EditChannelRequest,
): Promise<void> {
  const { service } = session
  const client = service.requireConnectedClient()
  const channelId = parseTreeBigInt(treeId, 'ch-')
  if (channelId === undefined) throw new Failure('channels.invalid')
  const params = buildChannelPropertyParams(changes)
  // A request that names only powers has no properties to send.
  if (Object.keys(params).length > 0) {
    await client.execCommand('channeledit', { cid: channelId, ...params }).catch((error) => {
      // explainTooLong always throws, so only the error for an unchanged channel lets the edit go
      // on.
      if (!isNoModificationError(error)) explainTooLong(error)
    })
  }
  rememberChannelPassword(session.model, channelId, changes.password)
  showEdit(session, channelId, params)
  if (neededPowers) await applyNeededPowers(session, channelId, neededPowers)
  service.emitSound('channel.edited.self', { force: true })
  service.pushEvent(t('channelEdit.saved'), 'info')
}

/** Some servers tell everybody but whoever has made the change. */
function showEdit({ model, service }: Session, channelId: bigint, params: NotifyRow): void {
  // The password must not end up among the properties of the shown entry.
  const { channel_password: _secret, ...properties } = params
  if (!model.channelMap.has(channelId)) return
  service.captureChannelListEntry({ ...properties, cid: String(channelId) })
}
