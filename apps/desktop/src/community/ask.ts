import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { getAppLocale } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { isOwnPort } from './own-port.ts'

/** The longest answers are the lists of all servers and of all nicknames. */
const MAX_ANSWER_BYTES = 16 * 1024 * 1024

export type CommunityQuestion = {
  /** Where another service than the usual one answers. */
  base?: string
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: string
  /** Proves whose account it is. */
  authKey?: string
  /** The path or the body holds a password or a key. */
  isSecret?: boolean
  /** For all of it, the reading included. After that it fails with a `TimeoutError`. */
  withinMs: number
}

export type CommunityAnswer = { status: number; headers: Headers; text: string }

export async function askCommunity(path: string, question: CommunityQuestion): Promise<CommunityAnswer> {
  const { base = communityUrl(), method = 'GET', headers, body, authKey, withinMs } = question
  const url = new URL(base + path)
  const isSecret = question.isSecret || authKey !== undefined
  if (isSecret && !isPrivateWay(url)) throw new Failure('community.notEncrypted', { host: url.host })

  return whileReachable(url, async () => {
    // By https, a service proves who it is. On this computer, another user may answer in the place of the usual one. Whoever
    // names one may mean that of another user.
    const isNamed = !!process.env.BRONDAL_COMMUNITY_URL?.trim()
    if (isSecret && url.protocol === 'http:' && !isNamed && !(await isOwnPort(Number(url.port || 80))))
      throw new Error('Not ours', { cause: { code: 'no service of this user is there' } })
    const response = await fetch(url, {
      method,
      body,
      cache: 'no-store',
      // A key goes to nobody but the service that was asked.
      redirect: isSecret ? 'error' : 'follow',
      signal: AbortSignal.timeout(withinMs),
      headers: {
        Accept: 'application/json',
        // After a sleep, the other side has hung up a connection that was kept, and the next question would fail.
        Connection: 'close',
        'Accept-Language': getAppLocale(),
        ...(authKey !== undefined && { 'X-Forum-Auth': authKey, Authorization: `Bearer ${authKey}` }),
        ...headers,
      },
    })
    return { status: response.status, headers: response.headers, text: await boundedText(response) }
  })
}

export const isTimeout = (error: unknown) => error instanceof Error && error.name === 'TimeoutError'

/** Nobody has answered. The log has that already. */
export const isSilence = (error: unknown) =>
  isTimeout(error) || (error instanceof Failure && error.key === 'community.unreachable')

/** Who has not answered the last time. */
const silentHosts = new Set<string>()

/** Logs it once when a service goes away, however often and for whatever it is asked until it is back. */
async function whileReachable<Answer>({ host }: URL, ask: () => Promise<Answer>): Promise<Answer> {
  try {
    const answer = await ask()
    silentHosts.delete(host)
    return answer
  } catch (error) {
    if (error instanceof Failure) throw error
    if (!silentHosts.has(host)) console.warn(`[community] ${host} does not answer:`, reasonOf(error))
    silentHosts.add(host)
    throw isTimeout(error) ? error : unreachable(host, error)
  }
}

/** What people can do about it. */
export function unreachable(host: string, error: unknown): Failure {
  const isOfDate = ['CERT_HAS_EXPIRED', 'CERT_NOT_YET_VALID'].includes(reasonOf(error))
  const key = isOfDate ? 'community.certificateDate' : 'community.unreachable'
  return new Failure(key, { host }, { cause: error })
}

/** "fetch failed" says nothing, and what it quotes of the address may be secret. */
const reasonOf = (error: unknown) => Object(Object(error).cause).code ?? Object(error).name

/** Nobody reads along over https, nor within this computer. */
export function isPrivateWay({ protocol, hostname }: URL): boolean {
  return protocol === 'https:' || ['localhost', '127.0.0.1', '[::1]'].includes(hostname)
}

export async function boundedText(response: Response): Promise<string> {
  const decoder = new TextDecoder()
  let text = ''
  let size = 0
  for await (const chunk of response.body ?? []) {
    size += chunk.byteLength
    if (size > MAX_ANSWER_BYTES) throw new Failure('community.tooLong')
    text += decoder.decode(chunk, { stream: true })
  }
  return text + decoder.decode()
}
