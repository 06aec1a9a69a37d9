import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { t } from '../../i18n/app-locale.ts'
import { wordsOfServer } from '../../protocol/errors.ts'
import { ViewReasonId } from '../../protocol/values.ts'

const SOCKET_BUFFER_FAILURE =
  /sustained socket buffer pressure|ENOBUFS|10055|Pufferspeicher fehlte|Warteschlange voll|lack of buffer space|queue was full/i
/** What a reconnect by itself would only repeat, or make worse. */
const LASTING_REFUSAL =
  /kicked|banned|ban\b|blacklist|forbidden|invalid identity|permission|password|3331|flood ban|flooding too much/i

export function formatDisconnectReason(message: string): string {
  return SOCKET_BUFFER_FAILURE.test(message) ? t('disconnect.notice.socketBufferLog') : message
}

/** How long to leave a server alone that banned us for flooding; 0 for any other message. */
export function floodBanRetryDelayMs(message: string): number {
  if (!/3329|3331|flood ban|flooding too much|you are banned/i.test(message)) return 0
  const [, count, unit] = /ban expires in\s+(\d+)\s*(minute|second)/i.exec(message) ?? []
  if (!unit) return 600_000
  return unit.toLowerCase() === 'minute' ? Number(count) * 60_000 + 15_000 : Number(count) * 1_000 + 5_000
}

export function shouldAutoReconnect(error?: Error): boolean {
  if (errorKey(error) === 'connectionEnd.tooMuch') return false
  return !error || !LASTING_REFUSAL.test(wordsOfServer(error))
}

/** The line has ended on our side, and another one may be there at once. */
export function isChangeOfLine(error?: Error): boolean {
  return ['connection.lostInSleep', 'connection.lostByNetworkChange'].includes(errorKey(error) ?? '')
}

/** Nothing came from the server for too long. */
export function isIdleTimeout(error: Error): boolean {
  return errorKey(error) === 'disconnect.notice.timeoutLog' || /idle timeout/i.test(wordsOfServer(error))
}

/** The title of the notice after the server took us out. */
export function disconnectNoticeTitle(reasonId: number): string {
  switch (reasonId) {
    case ViewReasonId.ServerKick:
      return t('disconnect.notice.kickedTitle')
    case ViewReasonId.Ban:
      return t('disconnect.notice.bannedTitle')
    case ViewReasonId.ServerStopped:
    case ViewReasonId.ServerShutdown:
      return t('disconnect.notice.serverClosedTitle')
    case ViewReasonId.Timeout:
      return t('disconnect.notice.lostTitle')
    default:
      return t('disconnect.notice.disconnectedTitle')
  }
}

/** The title of the notice after the connection ended with an error. What has a key is a failure of the line. */
export function lossNoticeTitle(error: Error): string {
  const words = wordsOfServer(error)
  if (errorKey(error) || /timeout/i.test(words)) return t('disconnect.notice.lostTitle')
  if (/3331|flood ban|banned/i.test(words)) return t('disconnect.notice.bannedTitle')
  return t('disconnect.notice.disconnectedTitle')
}
