/*
 * Changes the talker flag or the description of a client, both through one clientedit command.
 */
import { t } from '../../i18n/app-locale.ts'
import type { CommandValues } from '../../protocol/command.ts'
import type { Session } from '../../session/session.ts'

export async function setClientTalker(session: Session, clientId: number, enabled: boolean): Promise<void> {
  await edit(session, { clid: clientId, client_is_talker: enabled })
}

export async function editClientDescription(
  session: Session,
  clientId: number,
  description: string,
): Promise<void> {
  const { model, service } = session
  const values = { clid: String(clientId), client_description: description }
  await edit(session, values)
  // Only after the server has accepted the edit; a refusal throws above and leaves the model as it
  // was. The row needs clid as text, hence the String above.
  service.captureClientProperties(values)
  const nickname = model.clientMap.get(clientId)?.nickname
  // Reads "Ada (5)", or just 5 without a nickname.
  const client = nickname ? `${nickname} (${clientId})` : clientId
  service.pushEvent(t('moderation.descriptionChanged', { clientId: client }), 'info')
}

async function edit({ service }: Session, values: CommandValues): Promise<void> {
  await service.requireConnectedClient().execCommand('clientedit', values)
}
