import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { DisconnectNotice } from '@brondal/shared/connect/records.ts'
import type { Session } from '../session.ts'

type Notice = Pick<DisconnectNotice, 'title' | 'message'> &
  Partial<Pick<DisconnectNotice, 'reasonId' | 'reconnecting'>>

/** People read why they are no longer on their server, wherever they are looking. */
export function broadcastDisconnectNotice({ model, broadcast }: Session, notice: Notice): void {
  broadcast('connection.disconnected', {
    reconnecting: false,
    ...notice,
    message: asPartOfLine(notice.message),
    serverName: model.serverInfo?.name || model.connectedAddress || undefined,
    timestamp: Date.now(),
  })
}
