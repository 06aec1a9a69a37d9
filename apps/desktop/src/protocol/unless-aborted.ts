/** Settles with the work, or fails with the signal's reason as soon as people have given up: nobody waits for that. */
export async function unlessAborted<Result>(
  signal: AbortSignal,
  work: () => Promise<Result>,
): Promise<Result> {
  signal.throwIfAborted()
  const aborted = Promise.withResolvers<never>()
  const giveUp = () => aborted.reject(signal.reason)
  signal.addEventListener('abort', giveUp)
  return Promise.race([work(), aborted.promise]).finally(() => signal.removeEventListener('abort', giveUp))
}
