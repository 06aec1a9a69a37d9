import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApp, startApp } from '../../testing/app-driver.ts'

let app: RunningApp
beforeAll(async () => {
  app = await startApp({ page: '<title>Pokes</title>' })
})
afterAll(() => app.close())

const ask = (name: string, payload?: unknown) =>
  app.page.evaluate(`brondal.invoke('${name}', ${JSON.stringify(payload)})`)

/** Somebody with the same client id and the same words, on any server. */
const poke = (id: string) =>
  ask('app.openPokeReceivedWindow', {
    id,
    invokerId: 5,
    invokerName: 'Bob',
    message: 'Tea?',
    serverName: `Server ${id}`,
    timestamp: 1,
  })

async function unread() {
  const pokes = (await ask('app.getReceivedPokes')) as { id: string }[]
  return pokes.map(({ id }) => id)
}

test('a poke waits until people have seen it, however many come at once', async () => {
  await Promise.all(['1', '2'].map(poke))
  const window = await app.pageOf('poke-received')
  await poke('3')
  expect(await unread()).toEqual(['3', '2', '1'])

  // Only the first two were on screen.
  await ask('app.dismissPokes', '2')
  expect([await unread(), window.isClosed()]).toEqual([['3'], false])

  // The next one finds the window on its way out.
  await Promise.all([ask('app.dismissPokes', '3'), poke('4')])
  await soon(() => expect(window.isClosed()).toBe(true))
  await app.pageOf('poke-received')
  expect(await unread()).toEqual(['4'])
})
