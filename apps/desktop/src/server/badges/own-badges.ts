import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { encodeClientBadgesProperty } from '../../session/clients/badges.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** What the server was told last. It may not have listened when we joined, so that is told once more. */
const published = keptForConnection(({ model }) => ({
  value: model.client?.getClientInitOptions().clientBadges ? undefined : '',
}))

/** Shows everybody on the server these badges of ours, and ourselves at once. */
export function showOwnBadges(session: Session, badges: ForumBadge[]): void {
  const { model, service } = session
  const { client } = model
  const value = encodeClientBadgesProperty(badges)
  if (!client || model.state !== 'connected' || published(session).value === value) return
  published(session).value = value
  service.captureClientProperties({ clid: String(service.ownClientId()), client_badges: value })
  client
    .sendCommandNoWait('clientupdate', { client_badges: value })
    .catch((error) => console.warn('[protocol] client_badges sync failed:', errorMessage(error)))
}
