import { Failure } from '../../i18n/failure.ts'
import type { Session } from '../../session/session.ts'

/**
 * Does something that goes on while a lost connection comes back. Its signal ends it as soon as people leave the server,
 * or close its tab.
 */
export async function untilLeft<Result>(
  { model }: Session,
  act: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const leaving = new AbortController()
  const done = new AbortController()
  function follow() {
    const { signal } = model.connection
    const ended = () => {
      if (model.state !== 'reconnecting') leaving.abort(new Failure('disconnect.notice.disconnectedLog'))
      // The next connection takes its place as soon as everybody has heard of the end.
      else queueMicrotask(follow)
    }
    if (!done.signal.aborted) signal.addEventListener('abort', ended, { signal: done.signal })
  }
  follow()
  try {
    return await act(leaving.signal)
  } catch (error) {
    leaving.signal.throwIfAborted()
    throw error
  } finally {
    done.abort()
  }
}
