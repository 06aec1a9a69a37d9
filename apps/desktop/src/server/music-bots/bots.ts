/*
 * Creates a music bot in a channel or deletes one, and reports an event once the server has
 * accepted the command.
 */
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { parseTreeBigInt } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'
import { requireBot } from './bot-info.ts'

export async function createDuradAro({ service }: Session, channelId: string): Promise<void> {
  const client = service.requireConnectedClient()
  const cid = parseTreeBigInt(channelId, 'ch-')
  if (cid === undefined) throw new Failure('channels.invalid')
  await client.execCommand('musicbotcreate', { cid })
  service.pushEvent(t('musicBots.created'), 'info')
}

export async function deleteDuradAro(session: Session, botId: string): Promise<void> {
  // Throws when the client has gone or is no bot. The server wants the database id here, not the
  // client id within the tree id.
  const { databaseId } = requireBot(session, botId)
  const { service } = session
  await service.requireConnectedClient().execCommand('musicbotdelete', { bot_id: databaseId })
  service.pushEvent(t('musicBots.deleted'), 'info')
}
