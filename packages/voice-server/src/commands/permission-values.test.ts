import { expect, test } from 'vitest'
import { grantOf, PERMISSION_NAMES } from '../permission-ids.ts'
import { databaseIdOf, type TestClient } from '../testing/test-client.ts'
import { serverWith } from '../testing/test-server.ts'

const [ADMINISTRATORS, GUESTS] = [1, 3]
const flags = { permnegated: 0, permskip: 0 }

async function newGroup(ada: TestClient, name: string, permissions: Record<string, number>) {
  await ada.ask('servergroupadd', { name, type: 1 })
  const sgid = (await ada.ask('servergrouplist')).find((group) => group.name === name)!.sgid!
  for (const [permsid, permvalue] of Object.entries(permissions)) {
    await ada.ask('servergroupaddperm', { sgid, permsid, permvalue, ...flags })
  }
  return sgid
}

test('an administrator gives every right there is', async () => {
  const { clients } = await serverWith(['Ada'])
  const sgid = await newGroup(clients[0], 'Everything', {})
  const refused: string[] = []
  for (const permsid of PERMISSION_NAMES.flatMap((name) => [name, grantOf(name)])) {
    const set = clients[0].ask('servergroupaddperm', { sgid, permsid, permvalue: 1, ...flags })
    await set.catch(() => refused.push(permsid))
  }
  expect(refused).toEqual([])
  expect(await clients[0].ask('servergrouppermlist', { sgid }, ['permsid'])).toHaveLength(720)
})

test('each kind of subject keeps its permissions, and people hear what they have got and lost', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const cldbid = await databaseIdOf(bert)
  const cid = 2
  const right = { permsid: 'i_client_move_power', permvalue: 30, permnegated: 0, permskip: 1 }
  const told = async () => {
    await bert.ask('whoami')
    const rows = bert.heard.splice(0).filter(({ name }) => name === 'notifyclientneededpermissions')
    return rows.flatMap((command) => command.rows.map(({ permsid, permvalue }) => `${permsid} ${permvalue}`))
  }
  await told()
  const subjects = [
    ['servergroup', { sgid: GUESTS }],
    ['channelgroup', { cgid: GUESTS }],
    ['channel', { cid }],
    ['client', { cldbid }],
    ['channelclient', { cid, cldbid }],
  ] as const
  for (const [kind, ids] of subjects) {
    await ada.ask(`${kind}addperm`, { ...ids, ...right })
    await ada.ask(`${kind}addperm`, { ...ids, ...flags, permsid: grantOf(right.permsid), permvalue: 60 })
    expect(await told(), kind).toEqual(['i_client_move_power 30'])
    const listed = await ada.ask(`${kind}permlist`, ids, ['permsid'])
    expect(listed.slice(-2)).toMatchObject([
      { permsid: right.permsid, permvalue: '30', permskip: '1' },
      { permsid: grantOf(right.permsid), permvalue: '60' },
    ])
    await ada.ask(`${kind}delperm`, { ...ids, permsid: right.permsid })
    expect(await told(), kind).toEqual(['i_client_move_power 0'])
  }
})

test('a grant keeps weaker hands off, and some groups stay', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const powers = { i_server_group_modify_power: 50, i_permission_modify_power: 50, i_client_poke_power: 50 }
  const mods = await newGroup(ada, 'Mods', { ...powers, b_virtualserver_servergroup_delete: 1 })
  await ada.ask('servergroupaddclient', { sgid: mods, cldbid: await databaseIdOf(bert) })
  const poke = { sgid: GUESTS, permsid: 'i_client_poke_power', ...flags }
  await bert.ask('servergroupaddperm', { ...poke, permvalue: 50 })
  await expect(bert.ask('servergroupaddperm', { ...poke, permvalue: 51 })).rejects.toThrow('2568')
  await expect(bert.ask('servergroupaddperm', { ...poke, permvalue: 1, permskip: 1 })).rejects.toThrow('2568')
  await ada.ask('servergroupaddperm', { ...poke, permsid: grantOf(poke.permsid), permvalue: 60 })
  await expect(bert.ask('servergroupaddperm', { ...poke, permvalue: 1 })).rejects.toThrow('2568')
  await expect(bert.ask('servergroupdelperm', poke)).rejects.toThrow('2568')

  for (const sgid of [ADMINISTRATORS, GUESTS]) {
    await expect(ada.ask('servergroupdel', { sgid, force: 1 })).rejects.toThrow('4865')
  }
  await expect(ada.ask('servergrouppermlist', { sgid: 99 })).rejects.toThrow('4864')
  await bert.ask('servergroupdel', { sgid: mods, force: 1 })
  expect((await bert.ask('clientinfo', { clid: bert.id }))[0]).toMatchObject({ client_servergroups: '3' })
})

test('a window that shows eighty groups with their members is no flood', async () => {
  const { clients } = await serverWith(['Ada', 'Bert'])
  const [ada, bert] = clients
  const sgid = await newGroup(ada, 'Mods', { b_virtualserver_servergroup_client_list: 1 })
  await ada.ask('servergroupaddclient', { sgid, cldbid: await databaseIdOf(bert) })
  for (let count = 0; count < 80; count += 1) {
    expect(await bert.ask('servergroupclientlist', { sgid }, ['names'])).toHaveLength(1)
  }
})
