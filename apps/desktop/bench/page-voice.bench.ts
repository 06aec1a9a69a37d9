import { setTimeout as delay } from 'node:timers/promises'
import { connectTestClient } from '@brondal/voice-server/testing/test-client.ts'
import { newSoundServer } from '../../../scripts/pulseaudio.ts'
import { type RunningApp, startApp } from '../src/testing/app-driver.ts'
import { beep, listenForBeeps } from '../src/testing/headset-sounds.ts'
import { startTalkers } from './talkers.ts'

const BEEPS = 20
const KEYS = 20
const PEOPLE = 20
const TALK_SECONDS = 15

/** Voice through the pages, where there is no engine for it. */
export default async function () {
  const sound = newSoundServer()
  await sound.start()
  const talkers = await startTalkers(PEOPLE)
  const enter = async (nickname: string) => {
    const { env } = await sound.plugHeadset(nickname)
    const app = await startApp({ env: { ...env, BRD_VOICE: 'webaudio' } })
    await app.page.waitForSelector('.app-main')
    await app.page.evaluate(connect, { address: `127.0.0.1:${talkers.port}`, nickname })
    return app
  }
  const [ada, bert] = [await enter('ada'), await enter('bert')]
  const stopBeeping = beep(sound.address, 'ada-voice')
  // A device that was idle starts late.
  await delay(3000)
  try {
    const listener = await connectTestClient(talkers.port, 'listener')
    let heard = () => {}
    listener.connection.callback_voice_data = () => heard()
    const keys: number[] = []
    for (let key = 0; key < KEYS; key += 1) {
      const pressedAt = performance.now()
      const frame = new Promise<void>((resolve) => {
        heard = resolve
      })
      await Promise.all([
        ada.page.evaluate(holdKey, true),
        frame.then(() => keys.push(performance.now() - pressedAt)),
      ])
      await ada.page.evaluate(holdKey, false)
      await delay(100 + 7 * key)
    }

    await ada.page.evaluate(holdKey, true)
    const mouth = listenForBeeps(sound.address, 'ada-mouth')
    const ears = listenForBeeps(sound.address, 'bert-ears.monitor')
    await delay(BEEPS * 1000)
    mouth.close()
    ears.close()
    await ada.page.evaluate(holdKey, false)
    const late = mouth.heardAt.flatMap((saidAt) => {
      const heardAt = ears.heardAt.find((at) => at > saidAt)
      return heardAt ? heardAt - saidAt : []
    })
    talkers.talk(PEOPLE)
    const crowd = await listenToCrowd(bert.page)
    return [
      { name: 'from mouth to ear', value: median(late), unit: 'ms', aim: 'under 330' },
      {
        name: 'from the key to the first frame at the listener',
        value: median(keys),
        unit: 'ms',
        aim: 'under 50',
      },
      {
        name: `the page while ${PEOPLE} people talk`,
        value: crowd.share,
        unit: '% of a core',
        aim: 'under 20 %',
      },
      { name: 'gaps in their voices', value: crowd.gaps, unit: 'gaps', aim: '0' },
    ]
  } finally {
    stopBeeping()
    await Promise.all([ada.close(), bert.close()])
    talkers.close()
    await sound.close()
  }
}

/** They all talk at once, without a pause. */
async function listenToCrowd(page: RunningApp['page']) {
  const devTools = await page.createCDPSession()
  await devTools.send('Performance.enable')
  async function pageSeconds(): Promise<number> {
    const { metrics } = await devTools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'ThreadTime')!.value
  }
  await delay(2000)
  await page.evaluate(countGaps)
  const before = await pageSeconds()
  await delay(TALK_SECONDS * 1000)
  const share = (100 * ((await pageSeconds()) - before)) / TALK_SECONDS
  const gaps = (await page.evaluate(() => window.beginnings)) - PEOPLE
  if (gaps < 0) throw new Error('Not everybody has been heard.')
  return { share, gaps }
}

/** Runs in the page: after each voice has begun, every piece of it has to begin where another one ends. */
function countGaps(): void {
  const ends = new Map<number, number>()
  const count = (frame: number, change: number) => ends.set(frame, (ends.get(frame) ?? 0) + change)
  const { postMessage } = MessagePort.prototype
  window.beginnings = 0
  MessagePort.prototype.postMessage = function (pieces: unknown, memory: unknown) {
    for (const { startsAtFrame, samples } of Array.isArray(pieces) ? (pieces as PlayedPiece[]) : []) {
      if (ends.get(startsAtFrame)) count(startsAtFrame, -1)
      else window.beginnings += 1
      count(startsAtFrame + samples.length, 1)
    }
    postMessage.call(this, pieces, memory)
  }
}

const connect = (request: object) => window.brondal.invoke('connection.connect', request)
async function holdKey(isHeld: boolean) {
  await window.brondal.invoke('voice.setPushToTalkHeld', isHeld)
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN

// What the functions that run in the page find there.
type PlayedPiece = { startsAtFrame: number; samples: Float32Array }
declare const window: {
  beginnings: number
  brondal: { invoke(name: string, payload: unknown): Promise<unknown> }
}
declare const MessagePort: { prototype: { postMessage(message: unknown, memory: unknown): void } }
