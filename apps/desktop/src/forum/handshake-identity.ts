import { forumIsExpired, forumShouldRenew } from '@brondal/forum-trust/document.ts'
import { verifyForumSignature } from '@brondal/forum-trust/keys.ts'
import { loginKeyOf, publicLoginKey } from '@brondal/forum-trust/login-key.ts'
import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { Failure } from '../i18n/failure.ts'
import { errorMessage } from '../protocol/errors.ts'
import type { ForumHandshakeIdentity } from '../session/model/model.ts'
import { badgesOfDocument } from './account-badges.ts'
import type { Login, LoginState } from './login-state.ts'
import { renewForumSession } from './web-api.ts'

/** Nothing speaks for the stored identity any more. */
const FINAL = ['forum.wrongProof', 'forum.otherLogin']
/** Nobody could log in anew there either. */
const AWAY = ['community.unreachable', 'community.certificateDate', 'forum.slow', 'forum.serviceFailed']

/**
 * What servers check. It is signed anew after a day, and they take it for two: as long as it counts, nobody is kept
 * from a server because the forum is away. Null when nobody is logged in.
 */
export async function ensureFreshHandshakeIdentity(
  state: LoginState,
): Promise<ForumHandshakeIdentity | null> {
  await state.opened
  const login = state.current()
  if (!login) return null
  const { forumData, token, loginKey } = login.session
  const isOfThisLogin = loginKeyOf(forumData) === publicLoginKey(loginKey)
  if (isOfThisLogin && !forumShouldRenew(forumData)) return verifiedIdentity(state, login)
  const isExpired = forumIsExpired(forumData)
  if (!token.trim()) {
    if (isExpired) throw new Failure('forumRefusal.expired')
    return verifiedIdentity(state, login)
  }

  let isRenewed: boolean
  try {
    isRenewed = await renew(state, login)
  } catch (error) {
    const reason = errorKey(error) ?? ''
    if (FINAL.includes(reason)) throw error
    const isAway = AWAY.includes(reason)
    if (isExpired)
      throw new Failure(isAway ? 'forum.expiredWhileAway' : 'forum.expiredNotRenewed', {}, { cause: error })
    console.warn('[forum] renew failed, using existing identity:', errorMessage(error))
    return verifiedIdentity(state, login)
  }
  if (isRenewed) return verifiedIdentity(state, login)
  if (isExpired) throw loggedOut(state, 'forum.sessionExpired')
  console.warn('[forum] renew returned login-required; keeping non-expired Multilogin identity')
  return identityOf(login)
}

/** For a server that takes it for outdated already. If that fails, the old one stays. */
export async function renewHandshakeIdentity(state: LoginState): Promise<void> {
  const login = state.current()
  if (!login?.session.token.trim()) return
  await renew(state, login).catch((error) => console.warn('[forum] not renewed:', errorMessage(error)))
}

/** A new key of the forum may no longer fit what was stored. */
async function verifiedIdentity(state: LoginState, login: Login): Promise<ForumHandshakeIdentity> {
  const identity = identityOf(login)
  if (verifyForumSignature(identity.data, identity.proof)) return identity
  console.warn('[forum] stored forumProof failed local verify — trying renew before connect')
  if (!login.session.token.trim()) throw loggedOut(state, 'forum.signatureWrong')
  if (!(await renew(state, login))) throw loggedOut(state, 'forum.signatureNotRenewed')
  return identityOf(login)
}

function identityOf({ session }: Login): ForumHandshakeIdentity {
  const { forumData: data, forumProof: proof, loginKey } = session
  return { data, proof, loginKey }
}

function loggedOut(
  state: LoginState,
  reason: 'forum.sessionExpired' | 'forum.signatureWrong' | 'forum.signatureNotRenewed',
) {
  state.logOut()
  return new Failure(reason)
}

/** Several who need it wait for the same renewal. False when people have to log in anew. */
function renew(state: LoginState, login: Login): Promise<boolean> {
  login.renewing ??= runRenewal(state, login).finally(() => {
    login.renewing = undefined
  })
  return login.renewing
}

async function runRenewal(state: LoginState, login: Login): Promise<boolean> {
  const renewed = await renewForumSession(login.session)
  // Another login has nothing to do with the answer, not even when it is a refusal.
  if (state.current() !== login) throw new Failure('forum.otherLogin')
  if (!renewed) return false
  const { session, badges } = login
  const { badges: shown, ...news } = renewed
  state.change(
    login,
    {
      ...news,
      username: news.username || session.username,
      userId: news.userId || session.userId,
      email: news.email ?? session.email,
      avatarUrl: news.avatarUrl ?? session.avatarUrl,
    },
    shown && badgesOfDocument(shown, badges),
  )
  return true
}
