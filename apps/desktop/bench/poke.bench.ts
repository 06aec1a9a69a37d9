import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { type RunningApp, startApp } from '../src/testing/app-driver.ts'
import { firstDrawn } from './first-drawn.ts'

const POKES = 9

/** From a poke on the server until people see the window that tells of it. */
export default async function measure() {
  const server = await startVoiceServer({ name: 'Bench' })
  const app = await startApp({ args: [`ts3server://127.0.0.1?port=${server.port}&nickname=Ada`] })
  try {
    await app.page.waitForSelector('[role=treeitem]')
    const times: number[] = []
    for (let poke = 0; poke < POKES; poke++) times.push(await pokeOneself(app, `Poke ${poke}`))
    const median = times.toSorted((a, b) => a - b)[Math.floor(POKES / 2)]!
    return [{ name: 'a poke until its window is drawn', value: median, unit: 'ms', aim: '300 or less' }]
  } finally {
    await app.close()
    await server.close()
  }
}

async function pokeOneself({ page, pageOf }: RunningApp, message: string): Promise<number> {
  const begin = Date.now()
  await page.evaluate(`(async () => {
    const { connections: [{ id }] } = await brondal.invoke('connection.listTabs')
    await brondal.invoke('connection.pokeClient', { clientId: 1, message: '${message}' }, id)
  })()`)
  const window = await pageOf('poke-received')
  const drawnAt = await firstDrawn(window)
  const closed = new Promise((resolve) => window.once('close', resolve))
  await window.click('.primary')
  await closed
  return drawnAt - begin
}
