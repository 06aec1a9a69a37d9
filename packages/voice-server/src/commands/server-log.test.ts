import { expect, test } from 'vitest'
import { serverWith } from '../testing/test-server.ts'

test('the log tells what its switches allow, page by page', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  for (const name of ['One', 'Two']) await ada.ask('querycreate', { client_login_name: name })
  await expect(ada.ask('querycreate', { client_login_name: 'Two' })).rejects.toThrow('4609')
  await ada.ask('serveredit', { virtualserver_log_query: 0 })
  await ada.ask('querydelete', { client_login_name: 'One' })
  expect(await ada.ask('querylist')).toMatchObject([{ client_login_name: 'Two' }])
  const read = async (end?: number) => {
    const events = await ada.ask('logquery', { limit: 2, instance: 0, ...(end && { end }) })
    return { told: events.map(({ action }) => action), oldest: Number(events.at(-1)!.timestamp) }
  }
  const newest = await read()
  expect(newest.told).toEqual(['server edited', 'query login created'])
  expect((await read(newest.oldest - 1)).told).toEqual(['query login created', 'client connected'])
})
