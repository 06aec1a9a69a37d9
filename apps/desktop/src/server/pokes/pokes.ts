import { randomUUID } from 'node:crypto'
import { asPartOfLine, formatClientChatTag } from '@brondal/shared/chat/client-link.ts'
import { MOST_MESSAGE_CHARACTERS, MOST_POKE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import { joinTexts } from '@brondal/shared/i18n/directions.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { createAllowance } from '../../protocol/allowance.ts'
import { clientPokeCommand } from '../../protocol/commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { clientLink } from '../../session/event-log/client-link.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

const POKE_REPEAT_MS = 2_000

/** By unique id. */
let ignored: ReadonlySet<string> = new Set()

const pokesOf = keptForConnection(() => ({ key: '', at: 0, hasRoom: createAllowance(50, 1) }))

export async function pokeClient(
  { model, service }: Session,
  clientId: number,
  message: string,
): Promise<void> {
  const client = service.requireConnectedClient()
  if (!Number.isInteger(clientId) || clientId <= 0) throw new Failure('pokes.invalidClient')
  const { length } = message
  if (length > MOST_POKE_CHARACTERS) throw new Failure('chat.tooLong', { length, most: MOST_POKE_CHARACTERS })
  await clientPokeCommand(client, clientId, message)
  service.pushConnectionLog(withMessage('pokes.sent', clientLink(model, clientId), message), 'poke-sent')
}

export function ignorePokesOf(uniqueIds: readonly string[]): void {
  ignored = new Set(uniqueIds)
}

export function receivePoke(session: Session, row: NotifyRow): void {
  const { model, broadcast, service } = session
  const invokerID = parseInteger(row.invokerid, 0)
  const invokerUID = row.invokeruid?.trim() || model.clientMap.get(invokerID)?.uid
  if (invokerUID && ignored.has(invokerUID)) return
  const invokerName = row.invokername?.trim() || t('info.unknown')
  const message = (row.msg ?? '').trim().slice(0, MOST_MESSAGE_CHARACTERS)
  const lastPoke = pokesOf(session)
  const key = `${invokerID}|${invokerUID}|${invokerName}|${message}`
  const now = performance.now()
  if ((key === lastPoke.key && now - lastPoke.at < POKE_REPEAT_MS) || !lastPoke.hasRoom()) return
  Object.assign(lastPoke, { key, at: now })
  const invoker = formatClientChatTag(invokerID, invokerName, invokerUID)
  service.pushConnectionLog(withMessage('pokes.received', invoker, message), 'poke')
  broadcast('connection.pokeReceived', {
    id: randomUUID(),
    invokerId: invokerID,
    invokerName,
    invokerUid: invokerUID || undefined,
    message,
    serverName: model.serverInfo?.name || model.connectedAddress || 'Server',
    timestamp: Date.now(),
  })
}

function withMessage(line: 'pokes.sent' | 'pokes.received', client: string, message: string): string {
  const text = asPartOfLine(message).trim()
  return joinTexts(t(line, { client }), text && `: ${text}`)
}
