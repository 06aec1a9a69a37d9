import { once } from 'node:events'
import type { RequestChannel, RequestInput, RequestReply } from '@brondal/shared/messages/index.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openTestRegistry, type TestRegistry } from './connections/testing.ts'
import { launchApp, type RunningApp, startApp } from './testing/app-driver.ts'

/** It asks nothing by itself, and notes which servers it hears of. */
const PAGE = `<!doctype html><script>
  heard = []
  brondal.on('app.connectUrlReceived', ({ address }) => heard.push(address))
</script>`

let app: RunningApp
/** Somebody else, who sees what the application does on a server. */
let ada: TestRegistry

beforeAll(() => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  ada = openTestRegistry()
})

afterAll(async () => {
  await Promise.all([app.close(), ada.close()])
})

function ask<Channel extends RequestChannel>(
  name: Channel,
  payload?: RequestInput<Channel>,
  connectionId?: string,
): Promise<RequestReply<Channel>> {
  const [what, tab] = [JSON.stringify(payload), JSON.stringify(connectionId)]
  return app.page.evaluate(`brondal.invoke('${name}', ${what}, ${tab})`) as Promise<RequestReply<Channel>>
}

async function tabs(): Promise<string[]> {
  const { connections } = await ask('connection.listTabs')
  return connections.map(({ label, state }) => `${label}: ${state}`)
}

test('the application is on several servers at once, through all that happens to them, and leaves in order', async () => {
  const home = await startVoiceServer({ name: 'Home', password: 'hunter2' })
  const elsewhere = await startVoiceServer({ name: 'Elsewhere' })
  await ada.enter(elsewhere)
  const link = `ts3server://127.0.0.1?port=${home.port}&password=hunter2`
  const address = `127.0.0.1:${home.port}`

  // A link starts it, and takes the place of the bookmarks that would be connected.
  app = await startApp({ page: PAGE, args: [link] })
  expect(await ask('app.takePendingConnectUrl')).toMatchObject({ address, password: 'hunter2' })
  expect(await ask('app.claimStartupConnect')).toBe(false)
  await ask('connection.connect', { address: link, password: 'hunter2', nickname: 'Bert' })
  await ask('connection.connect', { address: `127.0.0.1:${elsewhere.port}`, nickname: 'Bert', newTab: true })
  expect(await tabs()).toEqual(['Home: connected', 'Elsewhere: connected'])

  // One server goes and comes back. Meanwhile people write on the other one, and open another link.
  await home.close()
  const homeAgain = await startVoiceServer({ name: 'Home', password: 'hunter2', port: home.port })
  const { connections } = await ask('connection.listTabs')
  await ask('chat.send', { channelId: 'server-root', text: 'Still here' }, connections[1]!.id)
  await soon(() =>
    expect(ada.sent('chat.messageAdded')).toContainEqual(
      expect.objectContaining({ author: 'Bert', text: 'Still here' }),
    ),
  )
  const [exitCode] = await once(launchApp(app.folder, [link]), 'exit')
  expect([exitCode, await app.page.evaluate('heard')]).toEqual([0, [address]])
  await soon(async () => expect(await tabs()).toEqual(['Home: connected', 'Elsewhere: connected']))

  await ask('connection.setQuitMessage', { message: 'Bis morgen' })
  const log = app.log()
  expect(await app.close()).toBe(0)
  await soon(() =>
    expect(ada.sent('connection.eventLogged').map(({ text }) => text)).toContainEqual(
      expect.stringMatching(/Bert.*Bis morgen/),
    ),
  )
  expect(log).toContain(address)
  expect(log).not.toContain('hunter2')
  await Promise.all([homeAgain.close(), elsewhere.close()])
})
