import { answerWithin } from './time-limit.ts'

const NAMED_LOOKUP_LIMIT_MS = 3_000

/**
 * Asks the lookup service for servers that go by a bare name. It is someone else's service, so there is only
 * one where a setting gives its address.
 */
export async function lookupNamedServer(name: string, signal?: AbortSignal): Promise<string | undefined> {
  const service = process.env.BRONDAL_NAMED_SERVER_URL
  if (!service) return undefined
  return answerWithin(NAMED_LOOKUP_LIMIT_MS, signal, async (ending) => {
    const url = new URL('/lookup', service)
    url.searchParams.set('name', name)
    const reply = await fetch(url, { signal: ending })
    const [firstLine = ''] = reply.ok ? (await reply.text()).split('\n') : []
    return firstLine.trim() || undefined
  })
}
