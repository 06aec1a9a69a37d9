import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { FarEnd } from '@brondal/threads/calls.ts'
import type { ErrorName } from '../errors.ts'
import { connectProcess } from './calls.ts'
import type { Shared, VideoRelay, VideoRelayNews } from './messages.ts'

export type Relay = ReturnType<typeof createRelay>

type RelayNews = VideoRelayNews & {
  /** Every page has lost its connection for pictures. */
  ended(): void
}

/** Whoever asks does nothing else meanwhile: a relay that hangs is ended, and the next one answers. */
const ANSWERS_WITHIN_MS = 10_000
/** A computer that has much to do would otherwise never have one. */
const STARTS_WITHIN_MS = 60_000

type Running = { child: ChildProcess; relay: FarEnd<VideoRelay>; ready: Promise<unknown> }

/** The process that passes on pictures. The first page that wants any starts it, also after it has died. */
export function createRelay() {
  let place: AddressInfo
  let news: RelayNews
  let running: Running | undefined
  /** With which relay a client's page has made its connection. */
  const connectedTo = new Map<number, Running>()

  function start(): Running {
    // What this process was started with, such as a debugger's port, is not meant for another one.
    const child = fork(new URL('relay-process.ts', import.meta.url), {
      execArgv: ['--disable-sigusr1'],
      serialization: 'advanced',
    })
    const relay = connectProcess<VideoRelay>(child, news)
    // The port of the voices is taken. Routers let the next one through.
    const ready = relay.ask.listen(place.address, place.port + 1).then((port) => {
      if (port !== place.port + 1) {
        news.logged(`UDP port ${place.port + 1} is taken, so pictures go over ${port}`)
      }
    })
    const hangs = setTimeout(() => child.kill('SIGKILL'), STARTS_WITHIN_MS)
    ready
      .finally(() => clearTimeout(hangs))
      // The next page tries again.
      .catch(() => child.kill('SIGKILL'))
    const started = { child, relay, ready }
    child.on('error', (error) => news.logged(`the video relay has failed: ${error.stack}`))
    // Questions end with it, and whoever has asked wants to know why.
    child.prependListener('disconnect', () => {
      if (running !== started) return
      running = undefined
      news.logged('the video relay has ended')
      news.ended()
    })
    return started
  }

  async function ask<Answer>(
    question: (relay: FarEnd<VideoRelay>['ask']) => Promise<Answer>,
  ): Promise<Answer | ErrorName> {
    const asked = running
    if (!asked) return 'videoConnectionEnded'
    let hangs: NodeJS.Timeout | undefined
    try {
      await asked.ready
      hangs = setTimeout(() => asked.child.kill('SIGKILL'), ANSWERS_WITHIN_MS)
      return await question(asked.relay.ask)
    } catch (error) {
      if (running !== asked) return 'videoConnectionEnded'
      throw error
    } finally {
      clearTimeout(hangs)
    }
  }

  return {
    open(at: AddressInfo, listener: RelayNews): void {
      place = at
      news = listener
    },

    // Each answers why it is refused, if it is.
    async describe(clientId: number, sdp: string, address: string) {
      const known = connectedTo.get(clientId)
      // The page has not noticed yet. Once it has, it begins anew, and asks for all that it has seen.
      if (known && known !== running) return 'videoConnectionEnded'
      running ??= start()
      connectedTo.set(clientId, running)
      return ask((relay) => relay.describe(clientId, sdp, address))
    },
    share: (shared: Shared) => ask((relay) => relay.share(shared)),
    watch: (clientId: number, id: number) => ask((relay) => relay.watch(clientId, id)),

    stop: (id: number) => running?.relay.tell.stop(id),
    leave: (clientId: number, id: number) => running?.relay.tell.leave(clientId, id),
    forget(clientId: number): void {
      connectedTo.delete(clientId)
      running?.relay.tell.forget(clientId)
    },

    async close(): Promise<void> {
      const ending = running
      running = undefined
      if (!ending || ending.child.exitCode !== null) return
      ending.child.kill('SIGKILL')
      await once(ending.child, 'exit')
    },
  }
}
