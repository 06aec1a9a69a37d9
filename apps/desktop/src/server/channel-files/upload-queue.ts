import { setTimeout as delay } from 'node:timers/promises'
import { keptForTab } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'
import type { Place } from './place.ts'

const LOOK_AGAIN_AFTER_MS = 500

const uploadsOf = keptForTab(() => new Map<string, Promise<unknown>>())

/**
 * What people drop into a folder goes up one after the other, also when its window closes meanwhile. Those that still
 * wait outlast a lost connection.
 */
export function inTurn<Result>(
  session: Session,
  { channelId, folder }: Place,
  signal: AbortSignal,
  upload: () => Promise<Result>,
): Promise<Result> {
  const uploads = uploadsOf(session)
  const key = `${channelId} ${folder}`
  const turn = Promise.resolve(uploads.get(key)).then(async () => {
    while (session.model.state === 'reconnecting') await delay(LOOK_AGAIN_AFTER_MS, undefined, { signal })
    signal.throwIfAborted()
    return upload()
  })
  const ended = turn.then(forget, forget)
  uploads.set(key, ended)
  return turn

  function forget() {
    if (uploads.get(key) === ended) uploads.delete(key)
  }
}
