import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import type { Translator } from '@brondal/shared/i18n/translator.ts'
import type { StatusBarDisplayPreferences } from '@brondal/shared/preferences/records.ts'

type Connection = {
  connectionState: ConnectionState
  /** What the store last said of the connection. It can tell more than the state. */
  statusText: string
}

/** How the connection stands, in the language of the window. */
export function connectionText({ connectionState, statusText }: Connection, t: Translator['t']): string {
  if (connectionState === 'connected') return t('status.connected')
  if (connectionState === 'connecting') return statusText || t('status.connecting')
  if (connectionState === 'reconnecting') return t('status.reconnecting')
  if (connectionState === 'error') return statusText || t('status.connectionFailed')
  return t('status.disconnected')
}

/** While connected, what people chose to see, as far as it is known. */
export function statusBarText(
  status: Connection & {
    /** Connected, but nobody answers. */
    isSilent: boolean
    shown: StatusBarDisplayPreferences
    nickname: string
    uniqueId: string
    pingMs: number | null
    serverAddress: string
  },
  t: Translator['t'],
): string {
  if (status.connectionState !== 'connected') return connectionText(status, t)
  if (status.isSilent) return t('statusBar.noAnswer')
  const { shown, nickname, uniqueId, pingMs, serverAddress } = status
  const connectedAs = nickname && t('statusBar.connectedAs', { nickname })
  const parts = [
    shown.nickname && connectedAs,
    shown.identity && uniqueId,
    shown.ping && pingMs !== null && `${Math.round(pingMs)} ms`,
    shown.serverAddress && serverAddress,
  ]
  return parts.filter(Boolean).join(' · ') || connectedAs || connectionText(status, t)
}

export function pingIcon(pingMs: number | null): string {
  if (pingMs === null) return 'client-ping_calculating'
  return `client-ping_${pingBars(pingMs)}`
}

/** From 1 to 4. */
export const pingBars = (pingMs: number): number =>
  [50, 100, 200].filter((limit) => pingMs < limit).length + 1
