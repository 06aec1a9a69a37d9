import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import type { ElementHandle, Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newUserDataFolder, startApp } from '../testing/app-driver.ts'

let folder: string
let server: VoiceServer
beforeAll(async () => {
  folder = await newUserDataFolder()
  server = await startVoiceServer()
})
afterAll(async () => {
  await server.close()
  rmSync(folder, { recursive: true, force: true })
})

/** Between the channels and what is known of them. */
async function findDivider(page: Page) {
  const connect = { address: `127.0.0.1:${server.port}`, nickname: 'ada' }
  await page.waitForSelector('.app-main')
  await page.evaluate(`brondal.invoke('connection.connect', ${JSON.stringify(connect)})`)
  return (await page.waitForSelector('[role=separator][aria-orientation=vertical]'))!
}
const widthAt = (divider: ElementHandle) => divider.evaluate(({ ariaValueNow }) => ariaValueNow)

test.each([
  { how: 'is killed a moment later', isLogOut: false },
  { how: 'cannot end in order when people log out', isLogOut: true },
])('what people change counts at the next start, even if Chromium $how', async ({ isLogOut }) => {
  const app = await startApp({ folder })
  const divider = await findDivider(app.page)
  const before = await widthAt(divider)
  await divider.press('ArrowRight')
  const changed = await widthAt(divider)
  expect(changed).not.toBe(before)
  const devTools = await app.page.browser().target().createCDPSession()
  const { processInfo } = await devTools.send('SystemInfo.getProcessInfo')
  const { id } = processInfo.find(({ type }) => type === 'browser')!
  process.kill(id, isLogOut ? 'SIGSTOP' : 'SIGKILL')
  if (isLogOut) app.process.kill('SIGTERM')
  await once(app.process, 'exit')

  const next = await startApp({ folder })
  expect(await widthAt(await findDivider(next.page))).toBe(changed)
  await next.close()
})
