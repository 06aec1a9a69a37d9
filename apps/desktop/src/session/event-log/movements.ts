import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseOptionalChannelId, ViewReasonId } from '../../protocol/values.ts'
import { isSomebodyElse } from '../clients/types.ts'
import type { SessionCore } from '../core.ts'
import type { SessionModel } from '../model/model.ts'
import { clientLink, invokerLink } from './client-link.ts'
import { leaveReason } from './leave-reason.ts'
import { pushConnectionLog, resolveChannelLogName } from './log.ts'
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
  const name = clientLink(model, parseInteger(row.clid, 0), row)
  log(session, leaveLine(readMovement(model, row, name, channelLeft(model, row), 0n)))
}

export function logClientMove(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const [from, to] = [channelLeft(model, row), parseBigIntId(row.ctid)]
  if (!isNews(model, row) || from === 0n || to === 0n || from === to) return
  log(session, moveLine(readMove(model, row), to === model.ownChannelId))
}

/** Somebody has gone from one channel into another, or we have. */
export const readMove = (model: SessionModel, row: NotifyRow): Movement =>
  readMovement(
    model,
    row,
    clientLink(model, parseInteger(row.clid, 0)),
    channelLeft(model, row),
    parseBigIntId(row.ctid),
  )

function log(session: SessionCore, line: MovementLine | undefined): void {
  if (line) pushConnectionLog(session, line.text, line.kind)
}

const isNews = (model: SessionModel, row: NotifyRow) =>
  model.state === 'connected' && isSomebodyElse(model, row)

/** Not every row tells where the client was. The model still has it there. */
function channelLeft({ clientMap }: SessionModel, { clid, cfid }: NotifyRow): bigint {
  return parseOptionalChannelId(cfid) ?? clientMap.get(parseInteger(clid, 0))?.channelID ?? 0n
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
