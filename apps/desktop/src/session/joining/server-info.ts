import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { isTeamSpeakFlagSet, parseInteger } from '../../protocol/values.ts'
import type { SessionModel } from '../model/model.ts'
import { updateServerInfo } from '../news/server-properties.ts'

/** The summary of a server that has just let us in. */
export function buildServerInfo(
  model: SessionModel,
  onlineSince: string,
  serverNickname: string | undefined,
): ServerInfo {
  const { connectedAddress: address, serverProperties } = model
  const untold = {
    name: address.trim(),
    address,
    serverNickname,
    version: 'Brondal UDP-Protokoll',
    currentClients: parseInteger(serverProperties.virtualserver_clientsonline, model.clientMap.size),
    maxClients: 0,
  }
  return updateServerInfo(untold, model, onlineSince)
}

/** The server wants a privilege key from newcomers, and the connect brought none. */
export function shouldAskForPrivilegeKey(serverProperties: NotifyRow, privilegeKey = ''): boolean {
  return !privilegeKey.trim() && isTeamSpeakFlagSet(serverProperties.virtualserver_ask_for_privilegekey)
}
