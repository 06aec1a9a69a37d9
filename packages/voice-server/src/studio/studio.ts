import { Worker } from 'node:worker_threads'
import { connectPort, type FarEnd } from '@brondal/threads/port.ts'
import type { Score, Setting, SoundThread, SoundThreadNews } from './sound-thread.ts'

export type Listener = {
  /** Every 20 ms. There is no packet while nobody listens. */
  played(count: number, packet: Uint8Array | null): void
  ended(): void
  /** The thread has broken down. */
  failed(): void
  /** Only songs that come as bytes are asked for them. */
  read(): Promise<Uint8Array | null>
}
export type Playing = {
  setVolume(volume: number): void
  setHeard(isHeard: boolean): void
  stop(): void
}

/** The thread in which all bots make their sound. It begins with the first song. */
export type Studio = ReturnType<typeof createStudio>

export function createStudio() {
  const listeners = new Map<number, Listener>()
  let lastPlaying = 0
  let thread: { worker: Worker; tell: FarEnd<SoundThread>['tell'] } | undefined

  function open() {
    const worker = new Worker(new URL('sound-thread.ts', import.meta.url), { name: 'music' })
    worker.on('error', (error) =>
      console.error('[voice-server] the sound of the music bots has failed:', error),
    )
    worker.on('exit', () => {
      thread = undefined
      const unheard = [...listeners.values()]
      listeners.clear()
      for (const { failed } of unheard) failed()
    })
    const { tell } = connectPort<SoundThread>(worker, {
      played(count, frames) {
        for (const { playing, packet } of frames) listeners.get(playing)?.played(count, packet)
      },
      ended(playing) {
        const listener = listeners.get(playing)
        listeners.delete(playing)
        listener?.ended()
      },
      read: async (playing) => listeners.get(playing)?.read() ?? null,
    } satisfies SoundThreadNews)
    return { worker, tell }
  }

  return {
    play(score: Score, setting: Setting, listener: Listener): Playing {
      thread ??= open()
      const { tell } = thread
      const playing = ++lastPlaying
      listeners.set(playing, listener)
      tell.play(playing, score, setting)
      return {
        setVolume: (volume) => tell.set_volume(playing, volume),
        setHeard: (isHeard) => tell.set_heard(playing, isHeard),
        stop() {
          listeners.delete(playing)
          tell.stop(playing)
        },
      }
    },
    async close(): Promise<void> {
      listeners.clear()
      await thread?.worker.terminate()
    },
  }
}
