/*
 * Runs the app against a local voice server and shares a fake camera twice, first with the
 * background mode off and then with blur. Both passes go through the same steps and take the
 * difference of two readings, so what happened before the watched time does not count. The work is
 * read from the threads of the browser's processes, the frames and pauses from the page. A timer
 * put into the page once, before the first pass, keeps noting pauses, and each pass resets its
 * maximum.
 */
import { chmodSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { findChromium } from '@brondal/shell/chromium/find.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import type { Page } from 'puppeteer-core'
import { startApp } from '../src/testing/app-driver.ts'

const WATCHED_SECONDS = 15
/**
 * Times in a stat file of Linux are in ticks, so 375 ticks are 3.75 s of work.
 */
const TICKS_IN_SECOND = 100

/** A camera with a blurred background, as people send it: how smooth it is, and what it costs. */
export default async function () {
  const folder = mkdtempSync(join(tmpdir(), 'brondal-camera-'))
  const chromium = join(folder, 'chromium')
  const switches = '--use-fake-ui-for-media-stream --use-fake-device-for-media-stream=fps=30'
  // With exec the shell becomes Chromium, so signals and the process id reach the browser itself.
  // "$@" hands on the arguments of the app behind the switches for the camera.
  writeFileSync(chromium, `#!/bin/sh\nexec "${findChromium()}" ${switches} "$@"\n`)
  chmodSync(chromium, 0o755)
  const server = await startVoiceServer()
  const app = await startApp({ env: { BRONDAL_CHROMIUM: chromium } })
  const { page } = app
  try {
    await page.waitForSelector('.app-main')
    await page.evaluate(connect, { address: `127.0.0.1:${server.port}`, nickname: 'ada' })
    await page.evaluate(watchPauses)
    const plain = await share(page, 'off')
    const blurred = await share(page, 'blur')
    return [
      { name: 'frames in a second with a blurred background', value: blurred.frames, unit: '', aim: '30' },
      { name: 'the same camera without one', value: plain.frames, unit: '' },
      { name: 'its work', value: blurred.share, unit: '% of a core', aim: '25 %' },
      {
        name: 'the longest time that the page was held up meanwhile',
        value: blurred.longestPauseMs,
        unit: 'ms',
        aim: '16',
      },
      { name: 'the same without one', value: plain.longestPauseMs, unit: 'ms' },
    ]
  } finally {
    await app.close()
    await server.close()
    rmSync(folder, { recursive: true, force: true })
  }
}

async function share(page: Page, background: 'off' | 'blur') {
  await page.evaluate((mode) => {
    localStorage.setItem('brondal.settings.camera.backgroundMode', mode)
  }, background)
  // The same button opens the camera here and ends it below.
  const button = await page.waitForSelector('.toolbar-button:has([href="#client-video_muted"]):enabled')
  await button!.click()
  const confirm = await page.waitForSelector('dialog button[type=submit]:enabled')
  await confirm!.click()
  await page.waitForSelector('dialog', { hidden: true })
  await page.waitForSelector('video')
  await delay(5000)

  // Before this the value is undefined, and Math.max makes a NaN of it that would stay. The reset
  // also drops the pauses from opening the camera.
  await page.evaluate(() => {
    window.longestPauseMs = 0
  })
  // The awaits run one after the other, and the readings afterwards come in the same order, so
  // both spans are about equally long.
  const [workBefore, framesBefore] = [await workerSeconds(page), await page.evaluate(countFrames)]
  await delay(WATCHED_SECONDS * 1000)
  const work = (await workerSeconds(page)) - workBefore
  const frames = (await page.evaluate(countFrames)) - framesBefore
  const longestPauseMs = await page.evaluate(() => window.longestPauseMs)
  await button!.click()
  // Without this wait the next pass could find the old video and measure that.
  await page.waitForSelector('video', { hidden: true })
  // 450 frames in 15 s are 30 a second, and 3.75 s of work are 25 % of a core.
  return { frames: frames / WATCHED_SECONDS, share: (100 * work) / WATCHED_SECONDS, longestPauseMs }
}

/** What the workers of all pages have used of the processors. Only Linux tells it of single threads. */
async function workerSeconds(page: Page): Promise<number> {
  const devTools = await page.browser().target().createCDPSession()
  const { processInfo } = await devTools.send('SystemInfo.getProcessInfo')
  await devTools.detach()
  const threads = processInfo.flatMap(({ id }) => {
    const folder = `/proc/${id}/task`
    return existsSync(folder) ? readdirSync(folder).map((thread) => join(folder, thread, 'stat')) : []
  })
  const ticks = threads.map((file) => {
    // The name may hold spaces and brackets, so the greedy match runs to the last closing bracket
    // that a space follows. The rest begins with the third field, which puts user and system time
    // at 11 and 12.
    const [, name, rest] = /\((.*)\) (.*)/.exec(readFileSync(file, 'utf8'))!
    const [user, system] = rest!.split(' ').slice(11, 13).map(Number)
    return name === 'DedicatedWorker' ? user! + system! : 0
  })
  return ticks.reduce((sum, count) => sum + count, 0) / TICKS_IN_SECOND
}

/**
 * Puppeteer sends the source text of such a function to the page, so it can use its arguments and
 * what the page has, but nothing else of this module.
 */
const connect = (request: object) => window.brondal.invoke('connection.connect', request)

// These run in the page.
function countFrames(): number {
  return document.querySelector('video')!.getVideoPlaybackQuality().totalVideoFrames
}

/**
 * An undisturbed tick comes after some 4 ms. A task that blocks the page for 30 ms shows as a
 * distance of at least about that.
 */
function watchPauses(): void {
  let lastAt = performance.now()
  setInterval(() => {
    const now = performance.now()
    window.longestPauseMs = Math.max(window.longestPauseMs, now - lastAt)
    lastAt = now
  }, 4)
}

declare const window: {
  longestPauseMs: number
  brondal: { invoke(name: string, payload: unknown): Promise<unknown> }
}
declare const localStorage: { setItem(key: string, text: string): void }
declare const document: {
  querySelector(selector: string): { getVideoPlaybackQuality(): { totalVideoFrames: number } } | null
}
