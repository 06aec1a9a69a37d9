import { onTestFinished } from 'vitest'
import type { TestClient } from '../../testing/test-client.ts'
import type { Line } from '../streams/contract.ts'
import { createSharer } from '../streams/testing/sharer.ts'
import { createViewer } from '../streams/testing/viewer.ts'
import { openPeer } from './peer.ts'

const BITRATE = 500_000

/** Does what a client's page does to share and to watch, until the test ends. It draws all the time. */
export async function openTestPage(client: TestClient, ssrc = 1234) {
  const describe = async (offer: string) => {
    const [answer] = await client.ask('rtcsessiondescribe', { mode: 'offer', sdp: offer })
    return answer!.sdp!
  }
  const sharer = createSharer(ssrc, BITRATE)
  const viewers = new Map<string, ReturnType<typeof createViewer>>()
  const peer = await openPeer(ssrc, sharer.transportNumberId, describe)
  const line = { take: peer.send } as Line
  sharer.connect(peer.send)
  peer.hear((packet) => {
    sharer.hear(packet)
    for (const viewer of viewers.values()) viewer.hear(packet)
  })
  const drawing = setInterval(() => sharer.draw(), sharer.frameMs)
  const sending = setInterval(sharer.sendNext, 1)
  onTestFinished(() => {
    clearInterval(drawing)
    clearInterval(sending)
    peer.close()
  })

  return {
    describeAgain: () => describe(peer.offer),
    /** How many pictures the page has shown of what the server has given this number. */
    shown(as: string): number {
      const viewer = viewers.get(as) ?? createViewer(Number(as))
      viewer.connect(line)
      viewers.set(as, viewer)
      return viewer.shownAt.length
    },
  }
}
