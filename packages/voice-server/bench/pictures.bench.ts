import { fork } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { findChromium } from '@brondal/shell/chromium/find.ts'
import puppeteer, { type Page } from 'puppeteer-core'
import { connectProcess } from '../src/video/calls.ts'
import type { VideoRelay } from '../src/video/messages.ts'
import { openWeakLine } from './weak-line.ts'

const BITRATE = 4_000_000
const SHARER = 1
const VIEWER = 2
const FAR_VIEWER = 3
const LOST_SHARE = 0.03
const WARM_UP_MS = 10_000
const WATCHED_TIMES = 9

/** As people see it: 60 frames a second go from one Chromium page to another, with 4 Mbit/s. */
export default async function () {
  const browser = await puppeteer.launch({
    executablePath: findChromium(),
    pipe: true,
    args: [
      '--no-sandbox',
      '--autoplay-policy=no-user-gesture-required',
      // Both pages are looked at.
      '--disable-backgrounding-occluded-windows',
      '--disable-background-timer-throttling',
      '--disable-renderer-backgrounding',
    ],
  })
  const relay = fork(new URL('../src/video/relay-process.ts', import.meta.url), { serialization: 'advanced' })
  const { ask, tell } = connectProcess<VideoRelay>(relay, { assigned() {}, logged: console.error })
  const port = await ask.listen('127.0.0.1', 0)

  async function connect(clientId: number, act: 'share' | 'watch', through = port) {
    const page = await browser.newPage()
    await page.addScriptTag({ path: join(import.meta.dirname, 'picture-page.js') })
    const offer = (await page.evaluate(`${act}()`)) as string
    const answer = await ask.describe(clientId, offer, '127.0.0.1')
    if (typeof answer === 'string') throw new Error(answer)
    const sdp = answer.sdp.replace(` ${port} typ`, ` ${through} typ`)
    await page.evaluate(`acceptAnswer(${JSON.stringify(sdp)})`)
    return { page, ssrc: Number(/a=ssrc:(\d+)/.exec(offer)?.[1]) }
  }

  const { ssrc } = await connect(SHARER, 'share')
  const shared = { id: 1, clientId: SHARER, media: 3 as const, ssrc, soundSsrc: 0, bitrate: BITRATE }
  await ask.share(shared)
  const { page } = await connect(VIEWER, 'watch')
  await delay(WARM_UP_MS)

  const waits: number[] = []
  for (let time = 0; time < WATCHED_TIMES; time += 1) {
    await page.evaluate('shownAt.length = 0')
    const pressedAt = Date.now()
    await ask.watch(VIEWER, shared.id)
    await delay(1500)
    waits.push(Number(await page.evaluate('shownAt[0]')) - pressedAt)
    tell.leave(VIEWER, shared.id)
    await delay(500)
  }
  await ask.watch(VIEWER, shared.id)
  await delay(WARM_UP_MS)
  await page.evaluate('delays.length = 0')
  const seen = await watchForMinute(page)
  const delays = (await page.evaluate('delays')) as number[]
  tell.leave(VIEWER, shared.id)

  const line = await openWeakLine(port, { delayMs: 10, jitterMs: 0, lostShare: LOST_SHARE })
  const far = await connect(FAR_VIEWER, 'watch', line.port)
  await ask.watch(FAR_VIEWER, shared.id)
  await delay(WARM_UP_MS)
  const seenFarAway = await watchForMinute(far.page)
  await browser.close()
  relay.kill()

  return [
    { name: 'from "Watch" to the first picture', value: median(waits), unit: 'ms', aim: 'under 500' },
    { name: 'from drawn to seen', value: median(delays), unit: 'ms', aim: 'under 100' },
    { name: 'pictures in a second', value: seen.pictures / 60, unit: '', aim: '60' },
    { name: 'freezes in a minute', value: seen.freezes, unit: '', aim: 'none' },
    {
      name: 'pictures in a second where 3 % get lost',
      value: seenFarAway.pictures / 60,
      unit: '',
      aim: '60',
    },
    { name: 'freezes in a minute there', value: seenFarAway.freezes, unit: '', aim: 'none' },
  ]
}

type Seen = { pictures: number; freezes: number }

async function watchForMinute(page: Page): Promise<Seen> {
  const before = (await page.evaluate('countSeen()')) as Seen
  await delay(60_000)
  const after = (await page.evaluate('countSeen()')) as Seen
  return { pictures: after.pictures - before.pictures, freezes: after.freezes - before.freezes }
}

const median = (values: number[]) => values.sort((one, other) => one - other)[values.length >> 1]!
