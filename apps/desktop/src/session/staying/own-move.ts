import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, ViewReasonId } from '../../protocol/values.ts'
import { isSelfInvoker, ownClientId } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { pushEvent } from '../event-log/log.ts'
import { readMove } from '../event-log/movements.ts'
import { ownChannelKickLine } from '../event-log/own-leave-lines.ts'
import { moveLine } from '../event-log/texts.ts'
import { keptForConnection } from '../kept.ts'
import type { Session } from '../session.ts'

/**
 * Somebody has put us into another channel, where others hear and see people at once. They read it wherever they look.
 * Whoever reads of it late may be talking already, to those whom they have left: nobody hears them until they know.
 */
export function noticeOwnMove(session: SessionCore, row: NotifyRow): void {
  const { model } = session
  const clientId = parseInteger(row.clid, 0)
  if (clientId <= 0 || clientId !== ownClientId(model) || parseBigIntId(row.ctid) === 0n) return
  const movement = readMove(model, row)
  const isKick = movement.reasonId === ViewReasonId.ChannelKick
  const isMoved = movement.reasonId === ViewReasonId.Moved && !isSelfInvoker(model, row)
  if (!isKick && !isMoved) return
  const text = asPartOfLine(moveLine(movement, true)!.text)
  const logged = isKick ? ownChannelKickLine(row, movement.from) : text
  const isOnWayBack = model.state !== 'connected'
  if (isOnWayBack) placeOf(session).isChosenByOthers = true
  const silence = isOnWayBack || model.isBehind ? silentElsewhere(session, logged) : undefined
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
