import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseOptionalChannelId, ViewReasonId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { ownChannelKickLine } from '../own-leave.ts'
import { clientLink, invokerLink } from './client-link.ts'
import { leaveReason } from './leave-reason.ts'
import { appearanceLine, leaveLine, type Movement, type MovementLine, moveLine } from './texts.ts'

/** One line for everybody else who enters the server, leaves it or changes the channel there. */
export function createMovementLog({ model, service }: SessionCore) {
  const channelName = (channelId: bigint) =>
    channelId === 0n ? '' : asPartOfLine(service.resolveChannelLogName(channelId))

  const isNews = (row: NotifyRow) => model.state === 'connected' && service.isSomebodyElse(row)

  /** Not every row tells where the client was. The model still has it there. */
  const channelLeft = (clientId: number, { cfid }: NotifyRow) =>
    parseOptionalChannelId(cfid) ?? model.clientMap.get(clientId)?.channelID ?? 0n

  function readMovement(row: NotifyRow, name: string, from: bigint, to: bigint): Movement {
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

  const log = (line: MovementLine | undefined) => line && service.pushConnectionLog(line.text, line.kind)

  return {
    handleClientEnterView(row, skipEnterSound) {
      service.playClientEnterSounds(row, skipEnterSound)
      const clientId = parseInteger(row.clid, 0)
      const [from, to] = [parseBigIntId(row.cfid), parseBigIntId(row.ctid ?? row.cid)]
      if (!isNews(row) || to === 0n) return
      const movement = readMovement(row, clientLink(model, clientId, row), from, to)
      // They were there before, and only now we may see them.
      if (movement.reasonId === ViewReasonId.Moved) return
      if (movement.reasonId === ViewReasonId.UserAction && from !== 0n && from !== to) return
      log(appearanceLine(movement, to === model.ownChannelId))
    },

    handleClientLeaveView(rows) {
      for (const row of rows) {
        const clientId = parseInteger(row.clid, 0)
        // Our own leave ends the session here.
        service.playClientLeaveSounds(row)
        if (!isNews(row)) continue
        const from = channelLeft(clientId, row)
        log(leaveLine(readMovement(row, clientLink(model, clientId, row), from, 0n)))
      }
    },

    handleClientMovedNotify(row) {
      const clientId = parseInteger(row.clid, 0)
      const [from, to] = [channelLeft(clientId, row), parseBigIntId(row.ctid)]
      if (model.state !== 'connected' || clientId <= 0 || to === 0n) return
      const movement = readMovement(row, clientLink(model, clientId), from, to)
      if (clientId === service.ownClientId() && movement.reasonId === ViewReasonId.ChannelKick) {
        service.pushEvent(ownChannelKickLine(row, movement.from), 'system', 'moved-kicked')
      }
      if (isNews(row) && from !== 0n && from !== to) log(moveLine(movement, to === model.ownChannelId))
    },

    handleChannelUnsubscribed(rows) {
      const channelIds = new Set(rows.map(({ cid }) => parseBigIntId(cid)).filter((id) => id !== 0n))
      for (const { id, channelID } of model.clientMap.values()) {
        if (!channelIds.has(channelID)) continue
        service.forgetClientLamps(id)
        service.removeClientEntry({ clid: String(id) })
      }
    },
  } satisfies SessionPart
}
