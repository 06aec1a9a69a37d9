// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

const person = (clientDatabaseId: number, nickname: string, uniqueId = `${nickname}=`) => ({
  ...{ clientDatabaseId, nickname, uniqueId, created: 0, lastConnected: 0, totalConnections: 1 },
})

beforeEach(() => resetStore({ activeConnectionId: 'home', connectionState: 'connected' }))

async function openPeople(answers: Record<string, () => unknown>) {
  const { invoke } = connectBridge((name) => answers[name]?.())
  const page = await drawDialogs()
  await act(async () => useClientStore.getState().openDialog('clientDbListOpen', true))
  return {
    page,
    sent: (name: string) => invoke.mock.calls.filter((call) => call[0] === name).map((call) => call[1]),
    names: () => [...page.querySelectorAll('[data-row]')].map((row) => row.children[0]!.textContent),
  }
}

test('the newest search counts, however late an older one is answered', async () => {
  const searches = [Promise.withResolvers(), Promise.withResolvers()]
  const { page, names, sent } = await openPeople({
    'connection.listClientDb': () => [person(1, 'Ada'), person(2, 'Bob')],
    'connection.findClientDb': () => searches[sent('connection.findClientDb').length - 1]!.promise,
  })
  expect(names()).toEqual(['Ada', 'Bob'])
  for (const pattern of [' a ', 'b']) {
    await type(page.querySelector('[type="search"]')!, pattern)
    await act(async () => page.querySelector('form')!.requestSubmit())
  }
  await act(async () => searches[1]!.resolve([person(2, 'Bob')]))
  await act(async () => searches[0]!.resolve([person(1, 'Ada')]))
  expect(names()).toEqual(['Bob'])
  expect(sent('connection.findClientDb')).toEqual([
    { pattern: 'a', byUniqueId: false },
    { pattern: 'b', byUniqueId: false },
  ])
})

test('nobody is banned before people have said why and for how long', async () => {
  const { page, sent } = await openPeople({
    'connection.listClientDb': () => [person(1, 'Ada')],
    'contextMenu.show': () => 'ban',
  })
  await fire(page.querySelector('[data-row]')!, new MouseEvent('contextmenu', { bubbles: true }))
  expect(sent('connection.addBan')).toEqual([])
  const form = [...page.querySelectorAll('form')].find(({ textContent }) =>
    textContent.includes('„Ada" vom Server bannen'),
  )!
  const [reason, duration] = form.querySelectorAll('input')
  await type(reason!, 'Spam')
  await type(duration!, '1h')
  await act(async () => form.requestSubmit())
  expect(sent('connection.addBan')).toEqual([{ uid: 'Ada=', reason: 'Spam', durationSeconds: 3600 }])
})
