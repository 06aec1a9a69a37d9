import { expect, test } from 'vitest'
import { databaseIdOf, type TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

test('a key does all that its maker may do, and hides from those to whom it is worth something', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const [cid] = server.scene.addChannels([{ name: 'Den' }]) as [number]
  await ada.ask('channeledit', { cid, channel_password: 'secret' })
  const key = { tokentype: 1, tokenid1: 2, tokenid2: cid, tokendescription: 'For the den' }
  const joining = { action_type: 4, action_id1: cid }
  ada.connection.send_command('tokenadd', [key, joining, { action_type: 1, action_id1: 2 }], [])
  const token = (await ada.hears('notifytokenadd'))[0]!.token!
  const actions = await ada.ask('tokenactionlist', { token })
  expect(actions.map(({ action_type }) => action_type)).toEqual(['4', '1'])
  ada.connection.send_command('tokenedit', [{ token }, { action_id: Number(actions[1]!.action_id) }], [])
  expect(await ada.ask('tokenlist')).toMatchObject([
    { token: server.privilegeKey },
    { token, token_type: '1', token_id1: '2', token_id2: `${cid}`, token_description: 'For the den' },
  ])
  const see = { sgid: 3, permsid: 'b_virtualserver_token_list', permvalue: 1 }
  await ada.ask('servergroupaddperm', see)
  await expect(bert.ask('tokenlist')).rejects.toThrow('1281')

  await bert.ask('tokenuse', { token })
  await bert.ask('clientmove', { clid: bert.id, cid })
  const { client_channel_group_id, client_servergroups } = (
    await bert.ask('clientinfo', { clid: bert.id })
  ).at(-1)!
  expect([client_channel_group_id, client_servergroups]).toEqual(['2', '3'])
})

test('a key takes nothing from those whom its maker could not bind by hand', async () => {
  const { clients } = await serverWith(['Ada', 'Mo', 'Bert'])
  const [ada, mo, bert] = clients
  const cldbid = await databaseIdOf(mo)
  const rights = { b_virtualserver_token_add: 1, i_server_group_member_add_power: 40 }
  for (const [permsid, permvalue] of Object.entries(rights))
    await ada.ask('clientaddperm', { cldbid, permsid, permvalue })
  const silent = { sgid: 3, permsid: 'b_client_server_textmessage_send', permvalue: 1, permnegated: 1 }
  await ada.ask('servergroupaddperm', silent)
  const use = async (client: TestClient) => {
    const key = await mo.ask('tokenadd', { tokentype: 0, tokenid1: 3, tokenid2: 0 })
    await client.ask('tokenuse', { token: key.at(-1)!.token! })
  }
  await expect(use(ada)).rejects.toThrow('2568')
  await use(bert)
})

test('a server asks for its key until it has an administrator', async () => {
  const { server, clients } = await serverWith(['Ada', 'Bert'], { firstIsAdministrator: false })
  const [ada, bert] = clients
  const asks = async () => (await ada.ask('servergetvariables')).at(-1)!.virtualserver_ask_for_privilegekey
  expect(await asks()).toBe('1')
  const say = { targetmode: 3, target: 0, msg: `The key: ${server.privilegeKey}` }
  await expect(ada.ask('sendtextmessage', say)).rejects.toThrow('5309')
  await ada.ask('tokenuse', { token: server.privilegeKey })
  expect(await asks()).toBe('0')
  // Whoever was asked as well need not answer any more.
  expect(await bert.hears('notifyserverupdated')).toMatchObject([{ virtualserver_ask_for_privilegekey: '0' }])
})
