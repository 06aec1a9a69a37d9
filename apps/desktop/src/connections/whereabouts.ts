import { connectionHostKey } from '@brondal/shared/connect/host-port.ts'
import type { ConnectRequest } from '@brondal/shared/connect/records.ts'
import type { TabSession } from '../session/session.ts'
import type { Tab } from './registry.ts'

/** Whether the tab is on that server, or will be when its connects have ended. */
export function isAt({ connecting, session }: Tab, host: string): boolean {
  if (connecting) return connecting.host === host
  return !['disconnected', 'error'].includes(session.model.state) && isServerOf(session, host)
}

/** Whether people are on the server already, and are there what they ask to be. */
export function isThereAs(session: TabSession, request: ConnectRequest): boolean {
  const { model } = session
  const { lastConnectParams: last } = model
  if (model.state !== 'connected' || model.isServerSilent || !last) return false
  // A server may have refused the account that they asked for.
  const isAccount = Boolean(last.forumIdentity)
  const { address, password, identityId, useForumIdentity } = request
  return (
    isServerOf(session, connectionHostKey(address)) &&
    (!identityId || identityId === last.identity.id) &&
    (useForumIdentity ?? isAccount) === isAccount &&
    (!password || password === last.request.password)
  )
}

/** A server changes a name that somebody else has there. */
export const isCalled = ({ model, service }: TabSession, nickname: string) =>
  [model.lastConnectParams?.request.nickname, model.clientMap.get(service.ownClientId())?.nickname].includes(
    nickname,
  )

/** People may know it by its nickname, and lists name the address behind it. */
function isServerOf({ service, model }: TabSession, host: string): boolean {
  const names = [
    service.getConnectAddress(),
    model.lastConnectParams?.serverNickname,
    model.client?.getResolvedAddress(),
  ]
  return names.some((name) => name && connectionHostKey(name) === host)
}
