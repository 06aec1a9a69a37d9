import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { askCommunity, type CommunityQuestion, isTimeout } from '../community/ask.ts'
import { refusalInWords } from '../community/refusal.ts'
import { Failure } from '../i18n/failure.ts'

export const API_BASE = '/api/server-nickname.php'

export type Reply = Record<string, unknown>

/** Asks the service for something. What it refuses, it says in its own words, or `refusal` does. */
export async function postJson(
  question: Reply,
  { refusal, ...how }: Pick<CommunityQuestion, 'authKey' | 'withinMs'> & { refusal: TextKey },
): Promise<Reply> {
  const headers = { 'Content-Type': 'application/json' }
  const post = { method: 'POST' as const, headers, body: JSON.stringify(question), ...how }
  const answer = await askCommunity(API_BASE, post).catch((error) => {
    throw isTimeout(error) ? new Failure('serverNicknames.tooSlow') : error
  })
  return readReply(answer, refusal)
}

export function readReply({ status, text }: { status: number; text: string }, refusal?: TextKey): Reply {
  const reply = parseRecord(text || '{}')
  if (!reply) throw new Failure('serverNicknames.invalid', { status })
  if (reply.ok === true) return reply
  const inOurs =
    refusal && status < 400 ? new Failure(refusal) : new Failure('serverNicknames.failed', { status })
  throw refusalInWords(reply.error, reply.message) ?? inOurs
}

/** Undefined for everything but an object. */
export function parseRecord(text: string): Reply | undefined {
  try {
    const data: unknown = JSON.parse(text)
    return isRecord(data) ? data : undefined
  } catch {
    return undefined
  }
}

export const isRecord = (data: unknown): data is Reply =>
  typeof data === 'object' && data !== null && !Array.isArray(data)
