import type { Session } from '../../session/session.ts'

/** Without a message, who is away keeps the last one. Without a connection, the next one learns it. */
export async function setAway({ model, service }: Session, away: boolean, message = ''): Promise<void> {
  if (away && !model.away) service.emitSound('away_activated')
  model.awayMessage = away ? message || model.awayMessage : ''
  model.away = away
  if (!model.client || model.state !== 'connected') return
  const values = { client_away: away ? '1' : '0', client_away_message: model.awayMessage }
  service.captureClientProperties({ clid: String(service.ownClientId()), ...values })
  // The user's choice holds, whatever the server makes of it.
  await model.client.execCommand('clientupdate', values).catch(() => {})
}

/** Tells a new connection what the user chose before. */
export function reapplyAwayStatus(session: Session): void {
  if (session.model.away) void setAway(session, true)
}
