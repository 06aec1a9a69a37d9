import { endRest, REST_MS, takeTurns } from '../turns.ts'
import { type Address, pa } from './library.ts'
import { connectToServer, type Followed, NO_SERVER, type PulseServer } from './server.ts'

const LOOK_AGAIN_AFTER_MS = 2000
/** A longer turn means that the whole thread was asleep, and whoever we wait for had no chance. */
const LONGEST_TURN_MS = 2 * REST_MS

/**
 * Connects to the sound server of this computer, and again whenever it comes back. `follow` begins with each connection.
 * `gone` hears of every end, and of every look that finds none.
 */
export function stayConnected<Lists extends Followed>(follow: (context: Address) => Lists, gone: () => void) {
  const mainloop: Address = pa.mainloop_new()
  let server: PulseServer<Lists> | null = null
  let lookAtMs = 0
  let nowMs = 0
  let lastTurnAt = performance.now()
  let closing: PromiseWithResolvers<void> | null = null

  function runMainloop(waitMs: number): void {
    pa.mainloop_prepare(mainloop, waitMs * 1000)
    pa.mainloop_poll(mainloop)
    pa.mainloop_dispatch(mainloop)
    nowMs += Math.min(performance.now() - lastTurnAt, LONGEST_TURN_MS)
    lastTurnAt = performance.now()
  }

  const endTurns = takeTurns((waitMs) => {
    if (closing) {
      end()
      return false
    }
    runMainloop(server?.isBusy() ? waitMs : 0)
    if (!server && nowMs >= lookAtMs) {
      lookAtMs = nowMs + LOOK_AGAIN_AFTER_MS
      server = connectToServer(mainloop, nowMs, follow)
    }
    const goneBecause = server?.turn(nowMs)
    if (goneBecause) {
      server?.close(goneBecause)
      server = null
      gone()
    }
    return server?.isBusy() ?? false
  })

  /** Between two turns, so that nothing of the library is in use. */
  function end(): void {
    endTurns()
    server?.close()
    pa.mainloop_free(mainloop)
    closing?.resolve()
  }

  return {
    connected(): PulseServer<Lists> {
      if (!server || closing) throw new Error(NO_SERVER)
      return server
    },
    close(): Promise<void> {
      closing ??= Promise.withResolvers()
      endRest()
      return closing.promise
    },
  }
}
