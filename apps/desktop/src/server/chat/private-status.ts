import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import type { PrivateChatStatusEvent } from '@brondal/shared/chat/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { partnerOf } from './partner.ts'

type Status = PrivateChatStatusEvent['status']

/** Tells the partner of a private chat that people write there, or have closed it. */
export async function sendPrivateChatStatus(
  { model }: Session,
  conversationId: ChatTabId,
  status: Status,
): Promise<void> {
  const partnerId = partnerOf(model, conversationId)
  if (!model.client || model.state !== 'connected' || partnerId === undefined) return
  await model.client.execCommand(`clientchat${status}`, { clid: partnerId })
}

export function capturePrivateChatStatus(
  { model, broadcast, service }: Session,
  status: Status,
  row: NotifyRow,
): void {
  const clientId = parseInteger(row.clid, 0)
  if (clientId <= 0 || clientId === service.ownClientId()) return
  const client = model.clientMap.get(clientId)
  broadcast('connection.privateChatStatusChanged', {
    clientId,
    uniqueId: (row.cluid || client?.uid || '').trim(),
    nickname: client?.nickname.trim() || row.clname?.trim() || t('info.unknown'),
    status,
  })
}
