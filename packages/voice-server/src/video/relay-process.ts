import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { connectProcess } from './calls.ts'
import type { VideoRelay, VideoRelayNews } from './messages.ts'
import { createPage, type Page, type PageNews } from './page.ts'
import { type PageDescription, readPageDescription } from './page-description.ts'
import type { Broadcast } from './sections.ts'
import type { Allowance } from './streams/allowance.ts'
import { createShare } from './streams/share.ts'
import { openPort, type Port } from './transport.ts'

// Passes on pictures and their sound, in a process of its own: voice never waits for it, and a fault in the library ends
// nobody's connection to the server. relay.ts starts it.

const SOUND_BITRATE = 256_000
/** By then, what a page may send at once is whole again. */
const SHARE_KEPT_MS = 30_000

const NOT_SHARED_YET = { clientId: 0, media: 2, ssrc: 0, soundSsrc: 0, bitrate: 0, line: undefined } as const

const pages = new Map<number, Page>()
const shares = new Map<number, Allowance>()
const broadcasts = new Map<number, Broadcast>()
let port: Port

const { tell } = connectProcess<VideoRelayNews>(process, {
  async listen(host, wantedPort) {
    port = await openPort(host, wantedPort)
    return port.port
  },

  async describe(clientId, offer, address) {
    const description = readPageDescription(offer)
    if (!description) return 'invalidParameter'
    const page = pages.get(clientId) ?? connect(clientId, address, description)
    const sdp = page.answer(description)
    return sdp ? { sdp } : 'videoConnectionEnded'
  },

  forget(clientId) {
    pages.get(clientId)?.end()
    pages.delete(clientId)
    setTimeout(() => pages.has(clientId) || shares.delete(clientId), SHARE_KEPT_MS)
    for (const broadcast of sharedBy(clientId)) broadcast.line = undefined
    settleAll()
  },

  async share(shared) {
    const page = pages.get(shared.clientId)
    if (!page) return 'videoConnectionEnded'
    const { ssrc, soundSsrc } = shared
    if (!page.names(ssrc, 'picture') || (soundSsrc > 0 && !page.names(soundSsrc, 'sound'))) {
      return 'invalidParameter'
    }
    const known = broadcasts.get(shared.id)
    const broadcast = Object.assign(known ?? {}, { ...shared, line: page.line })
    broadcasts.set(shared.id, broadcast)
    acceptFrom(shared.clientId)
    settleAll()
    return undefined
  },

  stop(id) {
    const broadcast = broadcasts.get(id)
    if (!broadcast) return
    broadcasts.delete(id)
    for (const page of pages.values()) page.leave(broadcast)
    acceptFrom(broadcast.clientId)
  },

  async watch(clientId, id) {
    const page = pages.get(clientId)
    if (!page) return 'videoConnectionEnded'
    const broadcast = broadcasts.get(id) ?? { ...NOT_SHARED_YET, id }
    broadcasts.set(id, broadcast)
    return page.watch(broadcast) ? undefined : 'tooManyPictures'
  },

  leave(clientId, id) {
    const broadcast = broadcasts.get(id)
    if (broadcast) pages.get(clientId)?.leave(broadcast)
  },
} satisfies VideoRelay)

function connect(clientId: number, address: string, description: PageDescription): Page {
  const share = shares.get(clientId) ?? createShare()
  shares.set(clientId, share)
  const news: PageNews = {
    assign: (ssrc, broadcast, media) => tell.assigned(clientId, ssrc, broadcast?.clientId ?? 0, media),
    overloaded(ssrc) {
      const broadcast = sharedBy(clientId).find((one) => one.ssrc === ssrc || one.soundSsrc === ssrc)
      if (broadcast) tell.overloaded(broadcast.id)
      else page.end()
    },
  }
  const page = createPage(port, address, description, news, share)
  pages.set(clientId, page)
  return page
}

function acceptFrom(clientId: number): void {
  const streams = sharedBy(clientId).flatMap(({ ssrc, soundSsrc, bitrate }) => [
    { ssrc, kind: 'picture' as const, bitrate },
    ...(soundSsrc > 0 ? [{ ssrc: soundSsrc, kind: 'sound' as const, bitrate: SOUND_BITRATE }] : []),
  ])
  pages.get(clientId)?.line.accept(streams)
}

function sharedBy(clientId: number): Broadcast[] {
  return [...broadcasts.values()].filter((broadcast) => broadcast.clientId === clientId)
}

function settleAll(): void {
  for (const page of pages.values()) page.settle()
}

// It holds nothing that would have to be put in order, and the library takes its time to end.
process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'))
// The server may outlast the terminal.
process.on('SIGHUP', () => {})

outlastFaults((fault) => tell.logged(`fault in the video relay: ${fault}`))
