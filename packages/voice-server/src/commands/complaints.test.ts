import { expect, test } from 'vitest'
import { databaseIdOf } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

test('enough complaints ban by themselves, but no administrator', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Cara', 'Dora'])
  const [ada, bert, cara, dora] = clients
  await ada.ask('serveredit', { virtualserver_complain_autoban_count: 2 })
  const aboutAda = { tcldbid: await databaseIdOf(ada), message: 'Too strict' }
  const aboutDora = { tcldbid: await databaseIdOf(dora), message: 'Too loud' }
  for (const message of ['Too loud', 'Too loud', 'Spam']) {
    await bert.ask('complainadd', { ...aboutDora, message })
  }
  expect(await ada.ask('complainlist')).toMatchObject([
    { tname: 'Dora', fname: 'Bert', message: 'Too loud\nSpam' },
  ])
  await expect(bert.ask('complainlist')).rejects.toThrow('2568')
  for (const client of [bert, cara]) await client.ask('complainadd', aboutAda)
  await cara.ask('complainadd', aboutDora)
  await dora.ended
  expect(await ada.ask('banlist')).toMatchObject([{ reason: 'too many complaints', duration: '1200' }])
  await ada.ask('complaindelall', aboutAda)
  await expect(ada.ask('complainlist')).rejects.toThrow('1281')
})

test('strangers ban no member, however many complain', async () => {
  const { clients } = await serverWith(['Ada', 'Bert', 'Cara', 'Dora', 'Eve'])
  const [ada, bert, cara, dora, eve] = clients
  await ada.ask('serveredit', { virtualserver_complain_autoban_count: 2 })
  for (const member of [bert, cara])
    await ada.ask('servergroupaddclient', { sgid: 2, cldbid: await databaseIdOf(member) })
  const aboutBert = { tcldbid: await databaseIdOf(bert), message: 'Too loud' }
  for (const client of [dora, eve, cara]) await client.ask('complainadd', aboutBert)
  await expect(ada.ask('banlist')).rejects.toThrow('1281')
  await ada.ask('complainadd', aboutBert)
  await bert.ended
})
