import { fork } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { connectProcess } from '../src/video/calls.ts'
import type { VideoRelay } from '../src/video/messages.ts'
import type { Line } from '../src/video/streams/contract.ts'
import { createSharer } from '../src/video/streams/testing/sharer.ts'
import { createViewer } from '../src/video/streams/testing/viewer.ts'
import { openPeer } from '../src/video/testing/peer.ts'
import { listen } from './crowd.ts'

const SSRC = 1234
const BITRATE = 4_000_000
const SETTLE_MS = 3000
const MEASURE_MS = 5000
const AIMS = [
  { viewers: 1, aim: 15 },
  { viewers: 5, aim: 20 },
  { viewers: 10, aim: 25 },
]
const TALK = { speakers: 2, listeners: 10, witnesses: 10 }

/** Somebody shares 60 frames a second, with 4 Mbit/s. */
export default async function () {
  const results = []
  for (const { viewers, aim } of AIMS) {
    const sharing = await share(viewers)
    const { work, framesPerSecond } = await sharing.measure()
    await sharing.end()
    results.push(
      {
        name: `${viewers} watching: work of the relay`,
        value: work,
        unit: '% of a core',
        aim: `under ${aim} %`,
      },
      { name: 'frames that the last one sees in a second', value: framesPerSecond, unit: '', aim: '60' },
    )
  }

  const alone = await listen(TALK)
  const sharing = await share(10)
  const beside = await listen(TALK)
  await sharing.end()
  const delayOf = ({ delays }: typeof alone) => delays.percentile(99) / 1000
  return [
    ...results,
    { name: 'delay of 99 in 100 voice frames, without pictures', value: delayOf(alone), unit: 'ms' },
    {
      name: 'the same with 10 watching, all on this computer',
      value: delayOf(beside),
      unit: 'ms',
      aim: 'no more',
    },
    { name: 'voice frames heard meanwhile', value: beside.heard, unit: '%', aim: '100 %' },
  ]
}

async function share(viewerCount: number) {
  const child = fork(new URL('relay-process.ts', import.meta.url), {
    serialization: 'advanced',
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  let workedMs = 0
  child.stdout!.on('data', (lines) => {
    workedMs = Number(String(lines).trim().split('\n').at(-1))
  })
  const assigned = new Map<number, number>()
  const { ask } = connectProcess<VideoRelay>(child, {
    assigned: (clientId: number, ssrc: number) => void assigned.set(clientId, ssrc),
    logged: console.error,
    overloaded: () => console.error('overloaded'),
  })
  await ask.listen('127.0.0.1', 0)

  const connect = (clientId: number, transportNumberId: number) =>
    openPeer(SSRC, transportNumberId, async (offer) => {
      const answer = await ask.describe(clientId, offer, '127.0.0.1')
      if (typeof answer === 'string') throw new Error(answer)
      return answer.sdp
    })
  const sharer = createSharer(SSRC, BITRATE)
  const page = await connect(0, sharer.transportNumberId)
  sharer.connect(page.send)
  page.hear(sharer.hear)
  await ask.share({ id: 1, clientId: 0, media: 3, ssrc: SSRC, soundSsrc: 0, bitrate: BITRATE })

  const peers = [page]
  const viewers: ReturnType<typeof createViewer>[] = []
  for (let id = 1; id <= viewerCount; id += 1) {
    const peer = await connect(id, 5)
    await ask.watch(id, 1)
    while (!assigned.has(id)) await delay(1)
    const viewer = createViewer(assigned.get(id)!)
    viewer.connect({ take: peer.send } as Line)
    peer.hear(viewer.hear)
    peers.push(peer)
    viewers.push(viewer)
  }
  const reporting = setInterval(() => viewers.forEach((viewer) => void viewer.report()), viewers[0]!.reportMs)
  const start = performance.now()
  let drawn = 0
  let sentMs = 0
  const sharing = setInterval(() => {
    const now = performance.now() - start
    for (; drawn * sharer.frameMs < now; drawn += 1) sharer.draw()
    for (; sentMs < now; sentMs += 1) sharer.sendNext()
  }, 1)

  await delay(SETTLE_MS)

  return {
    async measure() {
      const [worked, shown, from] = [workedMs, viewers.at(-1)!.shownAt.length, performance.now()]
      await delay(MEASURE_MS)
      const measuredMs = performance.now() - from
      return {
        work: (100 * (workedMs - worked)) / measuredMs,
        framesPerSecond: (1000 * (viewers.at(-1)!.shownAt.length - shown)) / measuredMs,
      }
    },
    async end(): Promise<void> {
      clearInterval(sharing)
      clearInterval(reporting)
      for (const peer of peers) peer.close()
      child.disconnect()
      await once(child, 'exit')
    },
  }
}
