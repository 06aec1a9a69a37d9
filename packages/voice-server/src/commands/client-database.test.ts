import { expect, test } from 'vitest'
import { connectTestClient, newIdentity } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

test('the server remembers everybody who ever came, until it is told to forget', async () => {
  const { server, clients } = await serverWith(['Ada'])
  const [ada] = clients
  for (let count = 0; count < 250; count += 1) {
    const [id] = server.scene.addClients([{ nickname: `Guest ${count}` }]) as [number]
    server.scene.removeClient(id)
  }
  const identity = newIdentity()
  const bert = await connectTestClient(server.port, 'Bert', { identity })
  const pages = []
  for (const start of [0, 200]) pages.push(await ada.ask('clientdblist', { start, duration: 200 }))
  const people = pages.flat().filter(({ cldbid }) => cldbid)
  expect(people).toHaveLength(252)
  await expect(ada.ask('clientdblist', { start: 400, duration: 200 })).rejects.toThrow('1281')
  const { cldbid, client_unique_identifier: uid, client_lastip } = people.at(-1)!
  expect(client_lastip).toBe('127.0.0.1')
  expect(await ada.ask('clientdbfind', { pattern: 'bER' })).toMatchObject([{ cldbid }])
  expect(await ada.ask('clientdbfind', { pattern: uid! }, ['uid'])).toMatchObject([{ cldbid }])
  expect(await ada.ask('clientgetnamefromuid', { cluid: uid! })).toMatchObject([{ name: 'Bert' }])
  await expect(ada.ask('clientdbdelete', { cldbid: cldbid! })).rejects.toThrow('514')
  await bert.leave()
  await ada.hears('notifyclientleftview')
  await ada.ask('clientdbdelete', { cldbid: cldbid! })
  await expect(ada.ask('clientdbinfo', { cldbid: cldbid! })).rejects.toThrow('1281')
})
