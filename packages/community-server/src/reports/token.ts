import { randomBytes } from 'node:crypto'
import type { Ask } from '../http.ts'
import { Refusal } from '../refusal.ts'

const COOKIE = 'report'

/** Proves that a form comes from our own page: the page of somebody else can neither read it nor set it. */
export function tokenOf(ask: Ask): { token: string; headers: Record<string, string> } {
  const token = keptToken(ask) ?? randomBytes(24).toString('base64url')
  const secure = ask.community.url.startsWith('https:') ? '; Secure' : ''
  return {
    token,
    headers: { 'Set-Cookie': `${COOKIE}=${token}; Path=/; HttpOnly; SameSite=Strict${secure}` },
  }
}

export function mustHaveToken(ask: Ask, { csrf_token }: Record<string, string>): void {
  if (!csrf_token || csrf_token !== keptToken(ask)) throw new Refusal('report.pageTooOld', undefined, 403)
}

function keptToken({ headers }: Ask): string | undefined {
  return new RegExp(`(?:^|;)\\s*${COOKIE}=([\\w-]{32})(?:;|$)`).exec(headers.cookie ?? '')?.[1]
}
