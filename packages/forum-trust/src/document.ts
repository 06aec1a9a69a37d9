const FORUM_RENEW_AFTER_MS = 24 * 60 * 60 * 1000
const FORUM_EXPIRED_AFTER_MS = 48 * 60 * 60 * 1000

const PREMIUM_GROUP = 5

/** What the signed document says about its account. */
export type ForumAccount = {
  userId: number
  username: string
  avatarUrl?: string
  isStaff: boolean
  isPremium: boolean
}

/** The document as an object, or nothing when it is none. What counts as signed is its text alone. */
export function parseForumDocument(forumData: string): Record<string, unknown> | undefined {
  try {
    const document = JSON.parse(forumData)
    return typeof document === 'object' && !Array.isArray(document) ? (document ?? undefined) : undefined
  } catch {
    return undefined
  }
}

export function readForumAccount(forumData: string): ForumAccount | undefined {
  const document = parseForumDocument(forumData)
  if (!document) return undefined
  const { user_id, user_name, avatar_url, is_staff, is_premium, user_groups } = document
  const groups = Array.isArray(user_groups) ? user_groups.map(Number) : []
  return {
    userId: numberOf(user_id) ?? 0,
    username: typeof user_name === 'string' ? user_name : '',
    ...(typeof avatar_url === 'string' && avatar_url.trim() && { avatarUrl: avatar_url }),
    isStaff: is_staff === true,
    isPremium: is_premium === true || groups.includes(PREMIUM_GROUP),
  }
}

/** The forum may send the document as base64url. */
export function decodeForumPayload(raw: string | undefined): string | undefined {
  // It is read like base64, with or without its padding.
  const text = Buffer.from(raw?.trim() ?? '', 'base64url').toString()
  return text.trimStart().startsWith('{') ? text : undefined
}

/** When the forum has issued the document, in milliseconds since 1970. */
export function forumDataAgeMs(forumData: string): number | undefined {
  return numberOf(parseForumDocument(forumData)?.data_age)
}

export function forumShouldRenew(forumData: string, now = Date.now()): boolean {
  return isOlderThan(FORUM_RENEW_AFTER_MS, forumData, now)
}

export function forumIsExpired(forumData: string, now = Date.now()): boolean {
  return isOlderThan(FORUM_EXPIRED_AFTER_MS, forumData, now)
}

/** A document that does not say when it was issued is never too old. */
function isOlderThan(limitMs: number, forumData: string, now: number): boolean {
  const issuedAt = forumDataAgeMs(forumData)
  return issuedAt !== undefined && issuedAt + limitMs < now
}

/** The forum writes numbers as texts, too. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}
