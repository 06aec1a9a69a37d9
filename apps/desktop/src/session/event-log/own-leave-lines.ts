import { joinTexts } from '@brondal/shared/i18n/directions.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import { leaveReason } from './leave-reason.ts'

const { Timeout, ServerKick, Ban, ServerStopped, ServerShutdown } = ViewReasonId

/** The server took us out of a channel, but not off the server. */
export function ownChannelKickLine(row: NotifyRow, channelName: string): string {
  const channel = row.invokername?.trim() ? channelName : ''
  return actorLine(row, 'ownLeave.kickedFromChannelBy', 'ownLeave.kickedFromChannel', channel)
}

/** Why we are no longer on the server. */
export function ownLeaveLine(reasonId: number, row: NotifyRow): string {
  const reason = leaveReason(row)
  switch (reasonId) {
    case ServerStopped:
    case ServerShutdown:
      return t('ownLeave.serverClosed', { reason: inBrackets(reason) })
    case Timeout:
      return t('ownLeave.timeout', { reason: reason || 'timeout' })
    case ServerKick:
      return actorLine(row, 'ownLeave.kickedBy', 'disconnect.notice.kickedMessage')
    case Ban:
      return actorLine(row, 'ownLeave.bannedBy', 'ownLeave.banned')
    default:
      return reason || t('disconnect.notice.disconnectedMessage')
  }
}

/** What happened to us, who did it where that is known, and why. */
function actorLine(row: NotifyRow, byName: TextKey, unnamed: TextKey, channel = ''): string {
  const name = row.invokername?.trim()
  const line = name ? t(byName, { name }) : t(unnamed)
  return [channel, leaveReason(row)].map(inBrackets).reduce(joinTexts, line)
}

function inBrackets(text: string): string {
  return text.trim() && ` (${text.trim()})`
}
