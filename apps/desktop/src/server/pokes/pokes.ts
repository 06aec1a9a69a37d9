import { formatClientChatTag } from '@brondal/shared/chat/client-link.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { readPoke } from '../../protocol/client-events.ts'
import { clientPokeCommand } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const POKE_REPEAT_MS = 2_000

const lastPokeOf = keptForConnection(() => ({ key: '', at: 0 }))

export async function pokeClient({ service }: Session, clientId: number, message: string): Promise<void> {
  const client = service.requireConnectedClient()
  if (!Number.isInteger(clientId) || clientId <= 0) throw new Failure('pokes.invalidClient')
  await clientPokeCommand(client, clientId, message)
  service.pushConnectionLog(
    withMessage('pokes.sent', service.resolveClientLogName(clientId), message),
    'poke-sent',
  )
}

export function receivePoke(session: Session, row: NotifyRow): void {
  const { model, broadcast, service } = session
  const { invokerID, invokerUID, ...poke } = readPoke(row)
  const invokerName = poke.invokerName.trim() || t('info.unknown')
  const message = poke.message.trim()
  const lastPoke = lastPokeOf(session)
  const key = `${invokerID}|${invokerName}|${message}`
  const now = Date.now()
  if (key === lastPoke.key && now - lastPoke.at < POKE_REPEAT_MS) return
  Object.assign(lastPoke, { key, at: now })
  const invoker = formatClientChatTag(invokerID, invokerName, invokerUID)
  service.pushConnectionLog(withMessage('pokes.received', invoker, message), 'poke')
  broadcast('connection.pokeReceived', {
    invokerId: invokerID,
    invokerName,
    invokerUid: invokerUID || undefined,
    message,
    serverName: model.serverInfo?.name || model.connectedAddress || 'Server',
    timestamp: now,
  })
}

function withMessage(line: 'pokes.sent' | 'pokes.received', client: string, message: string): string {
  const text = message.trim()
  return t(line, { client }) + (text && `: ${text}`)
}
