import { PRODUCT } from '@brondal/shared/product.ts'
import type { Stream } from '../../device.ts'
import { endRest } from '../turns.ts'
import { type Address, pa } from './library.ts'
import type { PulseStream } from './stream.ts'

const NOAUTOSPAWN = 0x0001
const READY = 4
const ANSWERS_WITHIN_MS = 3000
export const NO_SERVER = 'There is no sound server'

/** What the server is asked about, all the time. */
export type Followed = {
  turn(nowMs: number): void
  /** Since when the server owes an answer. */
  waitsSince(): number | null
  close(): void
}

/** One connection to a sound server. It ends with the server, or when that no longer answers. */
export function connectToServer<Lists extends Followed>(
  mainloop: Address,
  startedAtMs: number,
  follow: (context: Address) => Lists,
) {
  const context: Address = pa.context_new(pa.mainloop_get_api(mainloop), PRODUCT.name)
  pa.context_connect(context, null, NOAUTOSPAWN, null)
  const streams = new Set<PulseStream>()
  let lists: Lists | null = null

  const isReady = () => pa.context_get_state(context) === READY

  return {
    /** Why it has ended, or null. */
    turn(nowMs: number): string | null {
      if (isReady()) lists ??= follow(context)
      lists?.turn(nowMs)
      for (const stream of streams) if (!stream.turn()) streams.delete(stream)
      if (pa.context_get_state(context) > READY) return pa.strerror(pa.context_errno(context))
      const waitsSinceMs = lists ? lists.waitsSince() : startedAtMs
      const isSilent = waitsSinceMs !== null && nowMs - waitsSinceMs > ANSWERS_WITHIN_MS
      return isSilent ? 'The sound server does not answer' : null
    },
    /** Whether anything is expected at any moment. */
    isBusy: () =>
      !isReady() || lists?.waitsSince() !== null || streams.values().some((stream) => stream.isBusy()),

    lists: () => lists,

    async open(connect: (context: Address) => PulseStream): Promise<Stream> {
      // The library ends the whole program when it is asked too early.
      if (!isReady()) throw new Error(NO_SERVER)
      const stream = connect(context)
      streams.add(stream)
      endRest()
      await stream.opened
      return stream
    },

    /** Without a reason, it is we who go. */
    close(goneBecause?: string): void {
      if (!goneBecause) for (const stream of streams) stream.close()
      pa.context_disconnect(context)
      for (const stream of streams) stream.end(goneBecause ?? '')
      pa.context_unref(context)
      lists?.close()
    },
  }
}
export type PulseServer<Lists extends Followed> = ReturnType<typeof connectToServer<Lists>>
