import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** Most lines are with the server before anybody has to read that they are not. */
const SHOWN_AFTER_MS = 500

/** What people have written and the server has not said yet, the oldest first. */
const outboxOf = keptForTab(() => new Set<ChatMessage>())

export const unsentLinesOf = (session: Session, id: ChatTabId) =>
  [...outboxOf(session)].filter(({ channelId }) => channelId === id)

/** Shows a line as not yet sent if that takes a while. Answers what takes it out, whatever has become of it. */
export function putIntoOutbox(session: Session, channelId: ChatTabId, text: string): () => void {
  const { connectionId, model, service } = session
  const clientId = service.ownClientId()
  const timestamp = Date.now()
  const line: ChatMessage = {
    id: `out-${crypto.randomUUID()}`,
    ...{ connectionId, channelId, timestamp, text },
    author: model.clientMap.get(clientId)?.nickname ?? t('chat.you'),
    authorClid: clientId || undefined,
    own: true,
    isUnsent: true,
  }
  const outbox = outboxOf(session).add(line)
  const showing = setTimeout(() => {
    if (outbox.has(line)) session.broadcast('chat.messageAdded', line)
  }, SHOWN_AFTER_MS)
  return () => {
    clearTimeout(showing)
    if (outbox.delete(line)) session.broadcast('chat.messageDeleted', { id: line.id })
  }
}

/** The server has said a line. Answers the id under which people see it already. */
export function takeFromOutbox(
  session: Session,
  { own, channelId, text }: Pick<ChatMessage, 'own' | 'channelId' | 'text'>,
): string | undefined {
  const line = own ? unsentLinesOf(session, channelId).find((unsent) => unsent.text === text) : undefined
  if (line) outboxOf(session).delete(line)
  return line?.id
}
