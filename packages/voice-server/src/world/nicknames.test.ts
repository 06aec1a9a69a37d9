import { expect, test } from 'vitest'
import { connectTestClient, newIdentity } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

const CYRILLIC_ADA = '\u0410da'

test('nobody looks like somebody who is there', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [, eve] = clients
  const names = []
  // The last three would read "Ada": backwards, on a second line, or with the rest out of view.
  for (const nickname of [
    CYRILLIC_ADA,
    'A\u200bda',
    '\u200b',
    '\u202eadA',
    '.\nAda',
    `Ada${'\u2003'.repeat(9)}x`,
  ]) {
    const { ask } = await connectTestClient(server.port, nickname)
    names.push((await ask('whoami'))[0]!.client_nickname)
  }
  expect(names).toEqual([`${CYRILLIC_ADA}1`, 'A\u200bda2', 'Client', 'adA', '. Ada', 'Ada x'])

  const rename = (client_nickname: string) => eve.ask('clientupdate', { client_nickname })
  await expect(rename(CYRILLIC_ADA)).rejects.toThrow('513')
  await expect(rename('\u200b')).rejects.toThrow('1538')
  // It is hers, however she writes it.
  await rename('\u0415ve')
})

test('letters that hardly anybody knows are for names that nobody else is known by', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [ada, eve] = clients
  const identity = newIdentity()
  const enter = (nickname: string) => connectTestClient(server.port, nickname, { identity })
  const { ask, leave } = await enter('Bjᛟrn')
  expect((await ask('whoami'))[0]).toMatchObject({ client_nickname: 'Bjᛟrn' })
  await leave()
  await eve.ask('clientupdate', { client_nickname: 'Bjorn' })
  // He had it first, and has it again after other names.
  const back = await enter('Bjᛟrn')
  for (const client_nickname of ['Bjᛟrn (eating)', 'Chef', 'Bjᛟrn'])
    await back.ask('clientupdate', { client_nickname })

  await ada.leave()
  await expect(connectTestClient(server.port, '𐌀da')).rejects.toThrow('5308')
  await expect(eve.ask('clientupdate', { client_nickname: 'Adⲁ' })).rejects.toThrow('5308')
})

test('a name that is too long ends with a whole sign', async () => {
  const { clients } = await serverWith(['Ada'])
  const [ada] = clients
  await ada.ask('clientupdate', { client_nickname: `${'a'.repeat(26)}👩‍💻 Ada` })
  expect((await ada.ask('whoami'))[0]).toMatchObject({ client_nickname: 'a'.repeat(26) })
})
