/**
 * The answer to one question to the network, or nothing when it fails, takes too long or `signal` ends it.
 *
 * With a timer of its own: a signal made of AbortSignal.any() and AbortSignal.timeout() can be garbage-collected
 * before it fires, and the wait would never end.
 */
export async function answerWithin<Answer>(
  limitMs: number,
  signal: AbortSignal | undefined,
  ask: (ending: AbortSignal) => Promise<Answer>,
): Promise<Answer | undefined> {
  if (signal?.aborted) return undefined
  const ending = new AbortController()
  const end = () => ending.abort()
  const timer = setTimeout(end, limitMs)
  signal?.addEventListener('abort', end)
  try {
    return await ask(ending.signal)
  } catch {
    return undefined
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', end)
    end()
  }
}
