import { onTestFinished } from 'vitest'
import type { TestClient } from '../../testing/test-client.ts'
import type { Line } from '../streams/contract.ts'
import { isRtcp } from '../streams/rtp.ts'
import { createSharer } from '../streams/testing/sharer.ts'
import { createViewer } from '../streams/testing/viewer.ts'
import { openPeer } from './peer.ts'

const BITRATE = 500_000

/** Does what a client's page does to share and to watch, until the test ends. It draws all the time. */
export async function openTestPage(client: TestClient, ssrc = 1234) {
  const describe = async (offer: string) => {
    // What the server tells meanwhile comes with it.
    const told = await client.ask('rtcsessiondescribe', { mode: 'offer', sdp: offer })
    return told.find(({ sdp }) => sdp)!.sdp!
  }
  const sharer = createSharer(ssrc, BITRATE)
  const viewers = new Map<number, ReturnType<typeof createViewer>>()
  const peer = await openPeer(ssrc, sharer.transportNumberId, describe)
  sharer.connect(peer.send)

  function watch(as: number) {
    const viewer = createViewer(as)
    viewer.connect({ take: peer.send } as Line)
    viewers.set(as, viewer)
    return viewer
  }
  peer.hear((packet) => {
    if (isRtcp(packet)) return sharer.hear(packet)
    const as = packet.readUInt32BE(8)
    const viewer = viewers.get(as) ?? watch(as)
    viewer.hear(packet)
  })
  const working = [
    setInterval(() => sharer.draw(), sharer.frameMs),
    setInterval(() => sharer.sendNext(), 1),
    setInterval(() => viewers.forEach((viewer) => void viewer.report()), 100),
  ]
  onTestFinished(() => {
    working.forEach(clearInterval)
    peer.close()
  })

  return {
    /** How many pictures the page has shown of what the server has given this number. */
    shown: (as: string) => viewers.get(Number(as))?.shownAt.length ?? 0,
  }
}
