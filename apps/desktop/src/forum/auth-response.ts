import { parseForumBadgesFromData } from '@brondal/forum-trust/badges.ts'
import { decodeForumPayload, parseForumDocument, readForumAccount } from '@brondal/forum-trust/document.ts'
import { verifyForumSignature } from '@brondal/forum-trust/keys.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { refusalInWords } from '../community/refusal.ts'
import { Failure } from '../i18n/failure.ts'
import type { ForumSession } from './session.ts'

/** What a web service has answered. Nothing of it has been checked. */
export type Answer = Record<string, unknown>

/**
 * The login that the forum grants to whoever has the key. Where it refuses without a reason, `refusal` is the reason.
 */
export function sessionFromAuthResponse(answer: Answer, loginKey: string, refusal?: TextKey): ForumSession {
  const forumData = documentOf(answer)
  const forumProof = firstText(answer, ['sign', 'signature', 'proof'])
  const isGranted = (answer.status === 'ok' || answer.status === 'success') && answer.success !== false
  if (!isGranted || !forumData || !forumProof) throw refusalOf(answer, refusal)
  const account = verifyForumSignature(forumData, forumProof) && readForumAccount(forumData)
  if (!account) throw new Failure('forum.wrongProof')
  const badges = parseForumBadgesFromData(forumData)
  return {
    ...account,
    email: [parseForumDocument(forumData), answer.me, answer.user, answer].map(pickForumEmail).find(Boolean),
    token: firstText(answer, ['auth-key', 'auth_key', 'key']) ?? '',
    verified: true,
    forumData,
    forumProof,
    loginKey,
    badges: badges.length > 0 ? badges : undefined,
  }
}

export function pickForumEmail(record: unknown): string | undefined {
  const { email, user_email, mail, user_mail, e_mail } = Object(record)
  return [email, user_email, mail, user_mail, e_mail]
    .filter((value) => typeof value === 'string')
    .find((value) => value.includes('@'))
    ?.trim()
}

/** The first of these that holds a text. */
export function firstText(answer: Answer, keys: string[]): string | undefined {
  return keys.map((key) => answer[key]).find((value) => typeof value === 'string' && value !== '') as
    | string
    | undefined
}

function documentOf(answer: Answer): string | undefined {
  const data = firstText(answer, ['data'])
  return data?.trimStart().startsWith('{') ? data : (decodeForumPayload(firstText(answer, ['raw'])) ?? data)
}

function refusalOf(answer: Answer, refusal?: TextKey): Error {
  const { error_message: told, errors, status } = answer
  const inWords = refusalInWords(told, Array.isArray(errors) ? errors.join(', ') : errors)
  if (inWords) return inWords
  return refusal
    ? new Failure(refusal)
    : new Failure('forum.loginFailed', { status: status ? ` (${String(status).slice(0, 40)})` : '' })
}
