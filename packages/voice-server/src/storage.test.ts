import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startVoiceServer } from './server.ts'
import { connectTestClient, newIdentity } from './testing/test-client.ts'
import { temporaryFolder } from './testing/test-server.ts'

test('a server with a folder finds everything as it was', async () => {
  const folder = await temporaryFolder()
  const [owner, enemy] = [newIdentity(), newIdentity()]
  const before = await startVoiceServer({ folder, password: 'open sesame' })
  const enter = { init: { client_server_password: 'open sesame' } }
  const ada = await connectTestClient(before.port, 'Ada', { identity: owner, ...enter })
  const eve = await connectTestClient(before.port, 'Eve', { identity: enemy, ...enter })
  await ada.ask('channelcreate', { channel_name: 'Attic', channel_flag_permanent: 1, channel_order: 2 })
  await ada.ask('channelcreate', { channel_name: 'Tent' })
  await ada.ask('sendtextmessage', { targetmode: 3, target: 0, msg: 'hello' })
  await ada.ask('banclient', { clid: eve.id, time: 0 })
  await before.close()

  const after = await startVoiceServer({ folder })
  await expect(connectTestClient(after.port, 'Eve', { identity: enemy, ...enter })).rejects.toThrow('3329')
  const bob = await connectTestClient(after.port, 'Bob', enter)
  await expect(bob.ask('channeldelete', { cid: 2 })).rejects.toThrow()
  const back = await connectTestClient(after.port, 'Ada', { identity: owner, ...enter })
  await back.ask('serveredit', { virtualserver_name: 'Still mine' })
  const names = (await back.ask('channellist')).map(({ channel_name }) => channel_name)
  expect(names.slice(0, 3)).toEqual(['[cspacer0]Welcome', 'Lobby', 'Attic'])
  expect(names).not.toContain('Tent')
  expect(await back.ask('conversationhistory', { cid: 0 })).toMatchObject([
    { msg: 'hello', sender_name: 'Ada' },
  ])
  await after.close()
  expect(await readFile(join(folder, 'server.json'), 'utf8')).not.toContain('open sesame')
})
