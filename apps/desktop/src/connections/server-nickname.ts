import { hasCommunity } from '@brondal/forum-trust/community-url.ts'
import type { ConnectionState, ConnectRequest } from '@brondal/shared/connect/records.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { looksLikeNickname } from '@brondal/shared/server-nicknames/nickname.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import type { ServerNicknameService } from '../server-nicknames/service.ts'
import type { LastConnectParams } from '../session/model/model.ts'
import type { TabSession } from '../session/session.ts'

/** Its address is one that can be connected to, whatever people have typed. */
export type LocatedRequest = ConnectRequest & { serverNickname?: string }

/** Connects to the server that people mean, whether they have typed its address or its nickname. */
export async function connectByNickname(
  nicknames: ServerNicknameService,
  { service, broadcast }: TabSession,
  request: ConnectRequest,
  connect: (request: LocatedRequest) => Promise<ConnectionState>,
): Promise<ConnectionState> {
  const nickname = request.address.trim()
  // Without a community, a bare name can only be that of a host.
  const isNickname = hasCommunity() && looksLikeNickname(nickname)
  broadcast('connection.stateChanged', 'connecting')
  if (isNickname) service.logSystem(t('serverNicknames.resolving', { nickname }), 'connecting')
  const found = isNickname ? await nicknames.tryResolveForConnect(nickname) : undefined
  try {
    // What nobody has taken for a nickname may still be the name of a host.
    if (!found) return await connect(request)
    const state = await connect({ ...request, address: found.connectAddress, serverNickname: nickname })
    nicknames.touch(nickname)
    return state
  } catch (error) {
    if (found) nicknames.distrustAddress(nickname)
    else if (isNickname && errorKey(error) === 'connectFailure.unknownHost') {
      // Nobody knows whether it exists as long as the list of all of them cannot be had.
      throw nicknames.failure ?? new Failure('serverNicknames.notFound', { nickname })
    }
    throw error
  }
}

/** Where the server is by now. Without an answer it may still be where it was. */
export async function findServerAgain(
  nicknames: ServerNicknameService,
  { request, serverNickname }: LastConnectParams,
): Promise<Pick<LastConnectParams, 'request'>> {
  const found =
    serverNickname && (await nicknames.tryResolveForConnect(serverNickname, { isReconnect: true }))
  return { request: found ? { ...request, address: found.connectAddress } : request }
}
