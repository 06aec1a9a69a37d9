/*
 * Changes the own client on the server and shows plugins who it is. The changes go through
 * `update`, which needs a connected client and passes a refusal on to the caller. Only the
 * nickname is also written into the session here, and that happens after the server has accepted
 * it.
 */
import { t } from '../../i18n/app-locale.ts'
import type { CommandValues } from '../../protocol/command.ts'
import type { Session } from '../../session/session.ts'

/** The own client as plugins see it. Everything is null without a connection. */
type OwnClientSnapshot = { clid: number | null; channelId: bigint | null; nickname: string | null }

export function getOwnClientSnapshot({ model, service }: Session): OwnClientSnapshot {
  // Without a connection the id counts as 0, which the next line treats like any id that is not
  // positive.
  const clid = model.state === 'connected' ? service.ownClientId() : 0
  if (clid <= 0) return { clid: null, channelId: null, nickname: null }
  const nickname = model.clientMap.get(clid)?.nickname || null
  return { clid, channelId: model.ownChannelId || null, nickname }
}

export async function setOwnNickname(session: Session, nickname: string): Promise<void> {
  const { model, service } = session
  await update(session, { client_nickname: nickname })
  service.captureClientProperties({ clid: String(service.ownClientId()), client_nickname: nickname })
  // The nickname is also put into the stored connect parameters, so that whoever uses them again
  // does not bring back the old one. They are copied and not changed in place.
  const last = model.lastConnectParams
  if (last) model.lastConnectParams = { ...last, request: { ...last.request, nickname } }
  service.pushEvent(t('ownClient.nicknameChanged', { nickname }), 'info')
}

export const setOwnChannelCommander = (session: Session, enabled: boolean): Promise<void> =>
  update(session, { client_is_channel_commander: enabled })

/** `enabled` false withdraws the request. */
export function requestTalkPower(session: Session, message = '', enabled = true): Promise<void> {
  // An empty or blank message, or a withdrawn request, gives `undefined`, and the parameter is
  // then left out of the command.
  const reason = (enabled && message.trim()) || undefined
  return update(session, { client_talk_request: enabled, client_talk_request_msg: reason })
}

async function update({ service }: Session, values: CommandValues): Promise<void> {
  await service.requireConnectedClient().execCommand('clientupdate', values)
}
