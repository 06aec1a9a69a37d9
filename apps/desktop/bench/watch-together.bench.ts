import { setTimeout as delay } from 'node:timers/promises'
import { startVideoSite } from '@brondal/video-site/server.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import type { Frame } from 'puppeteer-core'
import { startApp } from '../src/testing/app-driver.ts'

const FILM = 'https://www.youtube.com/watch?v=abcdefghijk'
const AIM = '0.3'

/** How far two people are from the one whose film they watch, each in a window of their own. */
export default async function () {
  const site = await startVideoSite()
  const server = await startVoiceServer()
  const enter = async (nickname: string) => {
    const app = await startApp({ env: { BRONDAL_VIDEO_SITE: site.url } })
    const { page } = app
    await page.waitForSelector('.app-main')
    await page.evaluate(connect, { address: `127.0.0.1:${server.port}`, nickname })
    await page.locator('.toolbar button:has([href="#client-w2g"])').click()
    const target = await page.browser().waitForTarget((target) => target.url() === 'about:blank')
    const cinema = (await target.page())!
    return {
      app,
      cinema,
      async film(): Promise<Frame> {
        await cinema.waitForSelector('iframe')
        for (;;) {
          const film = cinema.frames().find((frame) => frame.url().startsWith(`${site.url}/embed/`))
          if (film) return film
          await delay(50)
        }
      },
    }
  }
  const people = await Promise.all(['Ada', 'Bert', 'Cara'].map(enter))
  const [ada, ...followers] = people as [Person, Person, Person]
  type Person = Awaited<ReturnType<typeof enter>>
  try {
    const furthest = async () => {
      const [host = 0, ...others] = await Promise.all(
        people.map(async ({ film }) => Number(await (await film()).parentFrame()!.evaluate(START_OF_FILM))),
      )
      return Math.max(...others.map((start) => Math.abs(start - host))) / 1000
    }
    const pressPause = async () => (await ada.film()).evaluate("document.querySelector('button').click()")

    await ada.cinema.locator('input[type="search"]').fill(FILM)
    await ada.cinema.locator('button[type="submit"]').click()
    await delay(7000)
    for (const { cinema } of followers) await cinema.locator('li button').click()
    await delay(10_000)
    const joined = await furthest()

    await (await ada.film()).evaluate(`
      const slider = document.querySelector('input')
      slider.value = 70
      slider.dispatchEvent(new Event('input'))`)
    await delay(6000)
    const jumped = await furthest()

    await pressPause()
    await delay(2000)
    await pressPause()
    await delay(3000)
    const paused = await furthest()
    return [
      { name: 'two followers are from the host 10 s after joining', value: joined, unit: 's', aim: AIM },
      { name: 'after a jump', value: jumped, unit: 's', aim: AIM },
      { name: 'after a pause', value: paused, unit: 's', aim: AIM },
    ]
  } finally {
    await Promise.all(people.map(({ app }) => app.close()))
    await server.close()
    await site.close()
  }
}

const connect = (request: object) => window.brondal.invoke('connection.connect', request)
declare const window: { brondal: { invoke(name: string, payload: unknown): Promise<unknown> } }

/** In the player's page: when the film would have begun, had it played without a pause. */
const START_OF_FILM = `new Promise((resolve) => {
  addEventListener('message', function hear({ data }) {
    if (data?.state !== 1) return
    removeEventListener('message', hear)
    resolve(Date.now() - data.time * 1000)
  })
})`
