import { readFile, writeFile } from 'node:fs/promises'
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

test('what an older server has written is complete enough', async () => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  const before = await startVoiceServer({ folder, name: 'Home' })
  await connectTestClient(before.port, 'Ada', { identity })
  await before.close()
  const file = join(folder, 'server.json')
  const kept = JSON.parse(await readFile(file, 'utf8'))
  const { serverGroups, people, properties, passwordHash, root, files, bans } = kept
  for (const [, group] of serverGroups.map) {
    delete group.type
    group.permissions.map = group.permissions.map.filter(([name]: [string]) => !name.includes('_video_'))
  }
  for (const [, person] of people.map) delete person.channelPermissions
  const lastIds = { channel: 20, client: 1, person: 1, ban: 0 }
  await writeFile(
    file,
    JSON.stringify({ serverGroups, people, properties, passwordHash, root, files, bans, lastIds }),
  )

  const after = await startVoiceServer({ folder })
  const ada = await connectTestClient(after.port, 'Ada', { identity })
  await ada.ask('servergroupadd', { name: 'New', type: 1 })
  expect((await ada.ask('servergrouplist')).map(({ sgid, type }) => `${sgid} ${type}`)).toEqual([
    '1 1',
    '2 1',
    '3 1',
    '4 1',
  ])
  // Everybody may show pictures, which there were none of.
  const bob = await connectTestClient(after.port, 'Bob')
  expect(await bob.ask('permget', { permsid: 'i_video_max_kbps' })).toMatchObject([{ permvalue: '6000' }])
  await after.close()
})

test('a list that is longer than a connection has room for arrives whole', async () => {
  const folder = await temporaryFolder()
  await (await startVoiceServer({ folder })).close()
  const file = join(folder, 'server.json')
  const kept = JSON.parse(await readFile(file, 'utf8'))
  for (let count = 0; count < 3000; count += 1) {
    const path = `/${count}${'|'.repeat(3000)}`
    kept.files.push({ channelId: 2, path, isFolder: true, size: 0, changedAt: 0, contentId: '' })
  }
  await writeFile(file, JSON.stringify(kept))
  const server = await startVoiceServer({ folder })
  const ada = await connectTestClient(server.port, 'Ada')
  // And a last row that ends the list.
  expect(await ada.ask('ftgetfilelist', { cid: 2, path: '/' })).toHaveLength(3001)
  await server.close()
})
