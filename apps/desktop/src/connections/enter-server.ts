import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { forumOf } from '../forum/service.ts'
import { t } from '../i18n/app-locale.ts'
import { identitiesOf } from '../identity/identity-service.ts'
import type { ConnectError } from '../protocol/connect-errors.ts'
import type { StoredIdentity } from '../protocol/identity/ts-identity.ts'
import { knock } from '../protocol/knock.ts'
import { unlessAborted } from '../protocol/unless-aborted.ts'
import { serverNicknamesOf } from '../server-nicknames/service.ts'
import type { ConnectOptions } from '../session/session.ts'
import { voipBlacklistOf } from '../voip-blacklist/blacklist.ts'
import { warnOfBadServer } from '../voip-blacklist/warning.ts'
import { renewAccount, showAccount } from './account.ts'
import type { Tab, TabRegistry } from './registry.ts'
import { findServerAgain, type LocatedRequest } from './server-nickname.ts'

/** Who people are on a server. Where their account is refused, they go on as their identity. */
type Visitor = { identity: StoredIdentity; isAccount: boolean; hasRenewed?: boolean; hasImproved?: boolean }

/** Connects the tab's session, as whomever the server lets in. */
export async function enterServer(
  registry: TabRegistry,
  tab: Tab,
  request: LocatedRequest,
  identity: StoredIdentity,
  signal: AbortSignal,
): Promise<ConnectionState> {
  signal.throwIfAborted()
  const showConnecting = () =>
    registry.broadcast('connection.stateChanged', { connectionId: tab.id, state: 'connecting' })
  showConnecting()
  const blacklist = voipBlacklistOf(registry.application)
  await unlessAborted(signal, () => warnOfBadServer(blacklist, tab.session, request.address))
  // A slip of the finger costs nobody the server that they are on.
  if (tab.staying) await knock(request.address, signal)
  const who: Visitor = { identity, isAccount: !!request.useForumIdentity }
  for (;;) {
    showConnecting()
    try {
      return await connectAs(registry, tab, request, who, signal)
    } catch (error) {
      const { forumHandshakeRejected, requiredSecurityLevel } = error as ConnectError
      const isOutdated = forumHandshakeRejected && errorKey(error) === 'forumRefusal.expired'
      if (who.isAccount && isOutdated && !who.hasRenewed) {
        // By our clock it still counts, or it would have been renewed.
        who.hasRenewed = true
        tab.session.service.pushEvent(t('forum.clockWrong'), 'warn', 'connecting')
        await unlessAborted(signal, () => forumOf(registry.application).renewHandshakeIdentity())
      } else if (who.isAccount && forumHandshakeRejected) {
        const reason = t('forumRefusal.plain')
        tab.session.service.pushEvent(t('forum.goingOnAs', { reason }), 'warn', 'connecting')
        who.isAccount = false
      } else if (requiredSecurityLevel && !who.hasImproved) {
        showConnecting()
        who.identity = await raiseSecurityLevel(registry, tab, who.identity, requiredSecurityLevel, signal)
        who.hasImproved = true
      } else throw error
    }
  }
}

async function connectAs(
  { application }: TabRegistry,
  tab: Tab,
  located: LocatedRequest,
  { identity, isAccount }: Visitor,
  signal: AbortSignal,
) {
  const { session } = tab
  const { serverNickname, ...request } = located
  const forum = forumOf(application)
  const { forumIdentity, forumBadges } = await unlessAborted(signal, () => showAccount(forum, isAccount))
  const renew: ConnectOptions['renew'] = async (last) => ({
    ...last,
    ...(await renewAccount(forum, session, last)),
    ...(await findServerAgain(serverNicknamesOf(application), last)),
  })
  tab.staying = undefined
  return unlessAborted(signal, () =>
    session.service.connect(request, identity, forumIdentity, { serverNickname, forumBadges, renew }),
  )
}

async function raiseSecurityLevel(
  { application }: TabRegistry,
  tab: Tab,
  { id, securityLevel }: StoredIdentity,
  wantedLevel: number,
  signal: AbortSignal,
) {
  const { service } = tab.session
  service.logSystem(t('connection.raisingLevel', { wantedLevel, securityLevel }), 'connecting')
  const improved = await unlessAborted(signal, () =>
    identitiesOf(application).improveSecurityLevel(id, wantedLevel),
  )
  service.logSystem(t('connection.levelRaised', { securityLevel: improved.securityLevel }), 'connecting')
  return improved
}
