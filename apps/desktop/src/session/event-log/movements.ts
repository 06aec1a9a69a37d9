import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseOptionalChannelId, ViewReasonId } from '../../protocol/values.ts'
import { isSelfInvoker, ownClientId } from '../clients/own-client.ts'
import { isSomebodyElse } from '../clients/types.ts'
import type { SessionCore } from '../core.ts'
import { keptForConnection } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { clientLink, invokerLink } from './client-link.ts'
import { leaveReason } from './leave-reason.ts'
import { pushConnectionLog, pushEvent, resolveChannelLogName } from './log.ts'
import { ownChannelKickLine } from './own-leave-lines.ts'
import { appearanceLine, leaveLine, type Movement, type MovementLine, moveLine } from './texts.ts'

// One line for everybody who comes, goes or changes the channel. Of what people do themselves, they read nothing.

export function logClientEnter(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const [from, to] = [parseBigIntId(row.cfid), parseBigIntId(row.ctid ?? row.cid)]
  if (!isNews(model, row) || to === 0n) return
  const movement = readMovement(model, row, clientLink(model, parseInteger(row.clid, 0), row), from, to)
  // They were there before, and only now we may see them.
  if (movement.reasonId === ViewReasonId.Moved) return
  if (movement.reasonId === ViewReasonId.UserAction && from !== 0n && from !== to) return
  log(session, appearanceLine(movement, to === model.ownChannelId))
}

export function logClientLeave(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  if (!isNews(model, row)) return
  const clientId = parseInteger(row.clid, 0)
  const from = channelLeft(model, clientId, row)
  log(session, leaveLine(readMovement(model, row, clientLink(model, clientId, row), from, 0n)))
}

export function logClientMove(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const clientId = parseInteger(row.clid, 0)
  const [from, to] = [channelLeft(model, clientId, row), parseBigIntId(row.ctid)]
  if (clientId <= 0 || to === 0n) return
  const movement = readMovement(model, row, clientLink(model, clientId), from, to)
  if (clientId === ownClientId(model)) tellOwnMove(session, row, movement)
  else if (model.state === 'connected' && isNews(model, row) && from !== 0n && from !== to)
    log(session, moveLine(movement, to === model.ownChannelId))
}

/** Others hear and see people at once where somebody has put them. They read it wherever they look. */
function tellOwnMove(session: SessionCore, row: NotifyRow, movement: Movement): void {
  const isKick = movement.reasonId === ViewReasonId.ChannelKick
  const isMoved = movement.reasonId === ViewReasonId.Moved && !isSelfInvoker(session.model, row)
  if (!isKick && !isMoved) return
  const text = asPartOfLine(moveLine(movement, true)!.text)
  const logged = isKick ? ownChannelKickLine(row, movement.from) : text
  const isOnWayBack = session.model.state !== 'connected'
  if (isOnWayBack) placeOf(session).isChosenByOthers = true
  // Whoever reads of it so late may be talking already, to those whom they have left.
  const silence = isOnWayBack || session.model.isBehind ? silentElsewhere(session, logged) : undefined
  pushEvent(session, silence ?? logged, silence ? 'warn' : 'system', 'moved-kicked')
  session.broadcast('voice.warned', { text: silence ?? text })
}

const placeOf = keptForConnection(() => ({ isChosenByOthers: false }))

/** People were moved while their line was dead, and hear of it as they come back. */
export const wasMovedMeanwhile = (session: Session) => placeOf(session).isChosenByOthers

/** Nobody hears people there until they open the microphone. Answers what tells them so. */
export function silentElsewhere({ model, tab }: SessionCore, refusal: string): string {
  tab.strayed.tell()
  const { serverInfo, serverProperties } = model
  const server = asPartOfLine(serverInfo?.name ?? serverProperties.virtualserver_name ?? '')
  return t('connection.silentElsewhere', { server, refusal })
}

function log(session: SessionCore, line: MovementLine | undefined): void {
  if (line) pushConnectionLog(session, line.text, line.kind)
}

const isNews = (model: SessionModel, row: NotifyRow) =>
  model.state === 'connected' && isSomebodyElse(model, row)

/** Not every row tells where the client was. The model still has it there. */
function channelLeft({ clientMap }: SessionModel, clientId: number, { cfid }: NotifyRow): bigint {
  return parseOptionalChannelId(cfid) ?? clientMap.get(clientId)?.channelID ?? 0n
}

function readMovement(model: SessionModel, row: NotifyRow, name: string, from: bigint, to: bigint): Movement {
  const channelName = (channelId: bigint) =>
    channelId === 0n ? '' : asPartOfLine(resolveChannelLogName(model, channelId))
  const reason = asPartOfLine(leaveReason(row)).trim()
  return {
    reasonId: parseInteger(row.reasonid, ViewReasonId.UserAction),
    name,
    from: channelName(from),
    to: channelName(to),
    invoker: invokerLink(row),
    msgSuffix: reason && ` (${reason})`,
  }
}
