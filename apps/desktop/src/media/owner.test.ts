import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { OFFER, SSRCS } from '../server/video/testing.ts'
import { type RunningApp, startApp } from '../testing/app-driver.ts'

/** Notes the modes of the descriptions that come from the server. */
const PAGE = `<script>
  const modes = []
  brondal.on('media.rtcDescriptionReceived', ({ mode }) => modes.push(mode))
</script>`

let app: RunningApp
let server: VoiceServer

beforeAll(async () => {
  server = await startVoiceServer()
  app = await startApp({ page: PAGE })
})
afterAll(async () => {
  await app.close()
  await server.close()
})

test('a server has one window to talk with about pictures, until that window goes', async () => {
  const main = app.page
  const ask = (page: Page, name: string, payload?: unknown) =>
    page.evaluate(
      `(async () => {
        const { activeConnectionId } = await brondal.invoke('connection.listTabs')
        return brondal.invoke('${name}', ${JSON.stringify(payload)}, activeConnectionId)
      })().catch(({ message }) => message)`,
    )
  const modes = (page: Page) => page.evaluate('modes')
  const offer = (page: Page) => ask(page, 'media.sendRtcDescription', { mode: 'offer', sdp: OFFER })
  const broadcasts = () => ask(main, 'media.listBroadcasts')

  await ask(main, 'connection.connect', { address: `127.0.0.1:${server.port}`, nickname: 'Ada' })
  await ask(main, 'app.openConnectWindow')
  const other = await app.pageOf('connect')
  await offer(main)
  await soon(async () => expect(await modes(main)).toEqual(['answer']))
  expect(await offer(other)).toMatch(/^rtc-not-owner: rtcsessiondescribe offer rejected/)
  await ask(main, 'media.startCamera', { ssrc: SSRCS.camera })
  await soon(async () => expect(await broadcasts()).toMatchObject([{ type: 0, nickname: 'Ada' }]))

  await main.reload()
  await soon(async () => expect(await broadcasts()).toEqual([]))
  expect(await offer(other)).toBeUndefined()
  await soon(async () => expect(await modes(other)).toEqual(['answer']))
  expect(await modes(main)).toEqual([])
})
