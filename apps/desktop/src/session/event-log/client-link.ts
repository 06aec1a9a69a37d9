import { formatClientChatTag } from '@brondal/shared/chat/client-link.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionModel } from '../model/model.ts'

/** A client as lines name it, by the best that is known of it. */
export function clientLink(model: SessionModel, clientId: number, row: NotifyRow = {}): string {
  const client = model.clientMap.get(clientId)
  const properties = model.clientProperties.get(clientId)
  return formatClientChatTag(
    clientId,
    row.client_nickname || client?.nickname || properties?.client_nickname || '',
    row.client_unique_identifier || client?.uid || properties?.client_unique_identifier,
  )
}

/** Whoever did what a notification tells; empty when nobody did. */
export function invokerLink({ invokerid, invokername = '', invokeruid }: NotifyRow): string {
  const name = invokername.trim()
  return name && formatClientChatTag(parseInteger(invokerid, 0), name, invokeruid)
}
