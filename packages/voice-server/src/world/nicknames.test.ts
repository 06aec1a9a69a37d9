import { expect, test } from 'vitest'
import { connectTestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

const CYRILLIC_ADA = '\u0410da'

test('nobody looks like somebody who is there', async () => {
  const { server, clients } = await serverWith(['Ada', 'Eve'])
  const [, eve] = clients
  const names = []
  // The last one would read "Ada", too.
  for (const nickname of [CYRILLIC_ADA, 'A\u200bda', '\u200b', '\u202eadA', 'Adⲁ']) {
    const { ask } = await connectTestClient(server.port, nickname)
    names.push((await ask('whoami'))[0]!.client_nickname)
  }
  expect(names).toEqual([`${CYRILLIC_ADA}1`, 'A\u200bda2', 'Client', 'adA', 'Client1'])

  const rename = (client_nickname: string) => eve.ask('clientupdate', { client_nickname })
  await expect(rename(CYRILLIC_ADA)).rejects.toThrow('513')
  for (const nickname of ['\u200b', '\u202eadA', '𐌀da'])
    await expect(rename(nickname)).rejects.toThrow('1538')
  // It is hers, however she writes it.
  await rename('\u0415ve')
})
