import { expect, test } from 'vitest'
import { startVoiceServer } from './server.ts'
import { connectTestClient, databaseIdOf, newIdentity } from './testing/test-client.ts'
import { temporaryFolder } from './testing/test-server.ts'

test('whoever starts a server gets back into it, whatever others have done to keep them out', async () => {
  const folder = await temporaryFolder()
  const identity = newIdentity()
  let server = await startVoiceServer({ folder })
  const enter = (client_server_password = '') =>
    connectTestClient(server.port, 'Ada', { identity, init: { client_server_password } })
  const ada = await enter()
  const eve = await connectTestClient(server.port, 'Eve')
  await ada.ask('servergroupaddclient', { sgid: 1, cldbid: await databaseIdOf(eve) })
  await eve.ask('servergroupdelclient', { sgid: 1, cldbid: await databaseIdOf(ada) })
  await eve.ask('serveredit', {
    virtualserver_password: 'mine',
    virtualserver_maxclients: 0,
    virtualserver_needed_identity_security_level: 60,
  })
  await eve.ask('banclient', { clid: ada.id, time: 0 })
  await server.close()

  server = await startVoiceServer({ folder, newKey: true })
  const unused = server.privilegeKey
  await server.close()
  server = await startVoiceServer({ folder, newKey: true })
  await expect(enter(unused)).rejects.toThrow('519')
  const back = await enter(server.privilegeKey)
  await back.ask('serveredit', { virtualserver_needed_identity_security_level: 8 })
  await expect(
    connectTestClient(server.port, 'Eve', { init: { client_server_password: server.privilegeKey } }),
  ).rejects.toThrow('1028')
  await server.close()
})

test('what people have set outlasts a start that asks for something else', async () => {
  const folder = await temporaryFolder()
  const said: string[][] = []
  const start = () =>
    startVoiceServer({
      folder,
      name: 'Home',
      password: 'spring',
      maxClients: 20,
      stays: (what) => said.push(what),
    })
  let server = await start()
  const enter = (client_server_password: string) =>
    connectTestClient(server.port, 'Ada', { init: { client_server_password } })
  const ada = await enter('spring')
  await ada.ask('serveredit', { virtualserver_name: 'Den', virtualserver_password: 'autumn' })
  await server.close()

  server = await start()
  expect(said).toEqual([['name', 'password']])
  await expect(enter('spring')).rejects.toThrow('1028')
  const back = await enter('autumn')
  expect((await back.ask('servergetvariables')).at(-1)).toMatchObject({ virtualserver_name: 'Den' })
  await server.close()
})
