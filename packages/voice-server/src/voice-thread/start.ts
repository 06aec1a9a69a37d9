import type { AddressInfo } from 'node:net'
import { isDeepStrictEqual } from 'node:util'
import { connectPort, type FarEnd } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import type { LineKeys } from '@brondal/voice-link/datagrams/seal.ts'
import type { Presence, VoiceThread, VoiceThreadNews } from './messages.ts'

const BEGINS_ANEW_AFTER_MS = 1000

export type Voice = ReturnType<typeof createVoice>

/** The thread that passes on what people say. The main thread tells it what changes. */
export function createVoice() {
  const presences = new Map<number, Presence>()
  let crowd = 0
  let thread: { tell: FarEnd<VoiceThread>['tell']; end(): Promise<void> } | undefined
  let restart: NodeJS.Timeout | undefined

  function open(place: AddressInfo, news: VoiceThreadNews): void {
    const { worker, end } = startThread(new URL('voice-thread.ts', import.meta.url), 'voice')
    const { tell } = connectPort<VoiceThread>(worker, news)
    const hasEnded = new Promise<void>((resolve) => worker.once('exit', () => resolve()))
    worker.on('error', (error) => news.logged(`the voice thread has failed: ${error.stack}`))
    worker.on('exit', () => {
      if (thread?.tell !== tell) return
      news.logged('the voice thread has ended, and begins anew')
      // Those who are here go on by TCP: their keys have been used.
      restart = setTimeout(open, BEGINS_ANEW_AFTER_MS, place, news)
      thread = undefined
    })
    thread = {
      tell,
      end() {
        end()
        return hasEnded
      },
    }
    tell.listen(place.family === 'IPv6' ? 'udp6' : 'udp4', place)
    tell.crowd_changed(crowd)
    for (const [id, presence] of presences) tell.client_changed(id, presence)
  }

  return {
    open,

    changed(id: number, presence: Presence): void {
      if (isDeepStrictEqual(presence, presences.get(id))) return
      presences.set(id, presence)
      thread?.tell.client_changed(id, presence)
    },
    left(id: number): void {
      presences.delete(id)
      thread?.tell.client_left(id)
    },
    setCrowd(people: number): void {
      crowd = people
      thread?.tell.crowd_changed(people)
    },
    connectLine: (id: number, keys: LineKeys) => thread?.tell.connect_line(id, keys),

    /** What a client says by the stream. A part of a buffer would go to the other thread with all of it. */
    hear: (id: number, body: Uint8Array, isWhisper: boolean) =>
      thread?.tell.hear(id, new Uint8Array(body), isWhisper),
    play: (id: number, body: Uint8Array) => thread?.tell.play(id, new Uint8Array(body)),

    async close(): Promise<void> {
      clearTimeout(restart)
      const ending = thread
      thread = undefined
      await ending?.end()
    },
  }
}
