import { newLoginKey, publicLoginKey } from '@brondal/forum-trust/login-key.ts'
import type { ForumLogin } from '@brondal/shared/forum/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { askCommunity, type CommunityAnswer, type CommunityQuestion, isTimeout } from '../community/ask.ts'
import { refusalInWords } from '../community/refusal.ts'
import { Failure } from '../i18n/failure.ts'
import { getInstallationHwid } from '../session/joining/hwid.ts'
import { type Answer, firstText, pickForumEmail, sessionFromAuthResponse } from './auth-response.ts'
import type { ForumSession } from './session.ts'

/** People wait for these answers, and so do their connects. */
const WITHIN_MS = 10_000
const [WRONG_PASSWORD, UNKNOWN_USER] = [1, 3]

export async function loginForum({ username, password }: ForumLogin): Promise<ForumSession> {
  // The forum keeps one key for each installation.
  const device = getInstallationHwid()
  const fields = { username, password, remember: 'true', device_id: device, device, client_id: device }
  const loginKey = newLoginKey()
  const login_key = publicLoginKey(loginKey)
  const answer = await askForum('/?web-api/v1/login', {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
    body: String(new URLSearchParams({ ...fields, client: 'Quorvelle2', login_key })),
  })
  const isWrong = answer.code === WRONG_PASSWORD || answer.code === UNKNOWN_USER
  const session = sessionFromAuthResponse(answer, loginKey, isWrong ? 'forum.wrongCredentials' : undefined)
  return { ...session, email: session.email ?? pickForumEmail({ email: username }) }
}

/** The same login with a fresh signature. Undefined when people have to log in anew. */
export async function renewForumSession({
  token: authKey,
  loginKey,
}: Pick<ForumSession, 'token' | 'loginKey'>): Promise<ForumSession | undefined> {
  const device = getInstallationHwid()
  const login_key = publicLoginKey(loginKey)
  const query = new URLSearchParams({ auth_key: authKey, device_id: device, device, login_key })
  const answer = await askForum(`/?web-api/v1/renew&${query}`)
  const { code, status, success } = answer
  const isLoginNeeded =
    code === 'invalid_session' ||
    code === 'not_logged_in' ||
    (status === 'ok' && success === false && code === 1)
  if (isLoginNeeded) return undefined
  const session = sessionFromAuthResponse(answer, loginKey, 'forum.notRenewed')
  return { ...session, token: session.token || authKey }
}

/** What the forum tells of somebody beside the signed document. */
export async function fetchForumProfile(
  authKey: string,
): Promise<Pick<ForumSession, 'email' | 'avatarUrl'> | undefined> {
  const answer = await askForum(`/api/client?${new URLSearchParams({ auth_key: authKey })}`, { authKey })
  if (answer.ok === false) return undefined
  const account = Object(answer.me ?? answer.user)
  return {
    email: pickForumEmail(account) ?? pickForumEmail(answer),
    avatarUrl: firstText(account, ['avatar_url', 'avatarUrl'])?.trim() || undefined,
  }
}

type BadgesRequest =
  { action: 'sync' } | { action: 'redeem'; code: string } | { action: 'equip'; badge_ids: number[] }

export async function askBadgeService(authKey: string, request: BadgesRequest): Promise<Answer> {
  const { status, text } = await inTime('forum.badgesSlow', '/api/badges.php', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ...request, auth_key: authKey }),
    authKey,
  })
  const answer = readAnswer(text || '{}')
  if (!answer) throw new Failure('forum.badgesUnreadable', { status })
  if (status < 400 && answer.ok !== false) return answer
  throw refusalInWords(answer.error, answer.message) ?? new Failure('forum.badgesRefused', { status })
}

async function askForum(path: string, question: Partial<CommunityQuestion> = {}): Promise<Answer> {
  const { status, text } = await inTime('forum.slow', path, { isSecret: true, ...question })
  const answer = status >= 200 && status < 300 && readAnswer(text)
  if (!answer) throw new Failure('forum.serviceFailed', { status })
  return answer
}

async function inTime(
  slow: TextKey,
  path: string,
  question: Partial<CommunityQuestion>,
): Promise<CommunityAnswer> {
  try {
    return await askCommunity(path, { ...question, withinMs: WITHIN_MS })
  } catch (error) {
    throw isTimeout(error) ? new Failure(slow, {}, { cause: error }) : error
  }
}

/** Undefined for what is no JSON. The parser's own message would show what stands there, keys included. */
function readAnswer(text: string): Answer | undefined {
  try {
    return Object(JSON.parse(text))
  } catch {
    return undefined
  }
}
