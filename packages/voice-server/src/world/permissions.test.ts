import { record } from '@brondal/serving/records/record.ts'
import type { Row, RowOut } from '@brondal/voice-link/command-text.ts'
import { expect, onTestFinished, test } from 'vitest'
import { COMMANDS } from '../commands/table.ts'
import { Refusal } from '../errors.ts'
import { openWorld } from '../open-world.ts'
import { grantOf, permissionId, permissionName } from '../permission-ids.ts'
import type { Permissions } from '../records/permission.ts'
import { createClient, enterServer } from './clients.ts'
import { ServerGroup } from './default-groups.ts'
import { findPerson } from './people.ts'
import { isMore, permissionOf, permissionsFrom, SKIPS_CHANNELS } from './permissions.ts'
import { type Client, nextId, type World } from './world.ts'

const KICK = 'i_client_kick_from_server_power'
const BAN = 'b_client_ban_create'
const TALK = 'i_client_talk_power'
const CHANNELS = 'i_client_max_channels'
const STICKY = 'b_client_is_sticky'
const IDLE = 'i_client_max_idletime'
const ENTRIES = 'i_client_max_clones_uid'
const DEN = 4

async function newWorld() {
  const world = await openWorld({}, '127.0.0.1')
  onTestFinished(() => world.transfers.close())
  const enter = (nickname: string, groups: number[] = []) => {
    const person = findPerson(world, nickname)
    for (const id of groups) person.serverGroups.add(id)
    const properties = { client_nickname: nickname }
    const client = createClient({
      person,
      channel: world.channels.get(DEN)!,
      properties,
      link: null,
      address: '',
    })
    enterServer(world, client)
    return client
  }
  const addGroup = (permissions: Permissions) => {
    const id = nextId(world, 'serverGroup')
    world.serverGroups.set(id, record({ id, name: `Group ${id}`, type: 1, permissions }))
    return id
  }
  return { world, enter, addGroup }
}

/** Draws the same numbers each time, so that what fails once fails again. */
function dice(seed: number) {
  let state = seed
  const draw = (sides: number) => {
    state = (state * 1103515245 + 12345) % 2 ** 31
    return Math.floor((state / 2 ** 31) * sides)
  }
  return { draw, oneOf: <Item>(items: readonly Item[]): Item => items[draw(items.length)]! }
}

function ask(
  world: World,
  client: Client,
  name: string,
  ...sent: Record<string, string | number>[]
): RowOut[] {
  const rows = sent.map(
    (row): Row => Object.fromEntries(Object.entries(row).map(([key, value]) => [key, String(value)])),
  )
  const answer: RowOut[] = []
  const reply = (rows: RowOut | RowOut[]) => void answer.push(...[rows].flat())
  COMMANDS[name]!({ world, client, row: rows[0]!, rows, switches: [], reply })
  return answer
}

/** Whoever has to stay is less free, and nobody has to go after 0 seconds. */
function isFreer(name: string, value: number, other: number): boolean {
  if (name === IDLE) return isMore(value || -1, other || -1)
  return name === STICKY ? isMore(other, value) : isMore(value, other)
}

type Overview = { t: number; id1: number; id2: number; p: number; v: number; n: boolean; s: boolean }

/** The value that a client marks as the one that holds, among all that the server has listed. */
function markedValue(rows: Overview[], name: string, cldbid: number, cid: number): number {
  /** A negated yes is a no. */
  const meant = (row?: Overview) => (!row || (row.n && permissionName(row.p).startsWith('b_')) ? 0 : row.v)
  const of = (id: number) => rows.filter(({ p }) => p === id)
  const everywhere = (id: number) => {
    const own = of(id).find(({ t, id1, id2 }) => t === 1 && id1 === cldbid && id2 === 0)
    const groups = of(id).filter(({ t }) => t === 0)
    const negated = groups.filter(({ n }) => n)
    let best = (negated.length > 0 ? negated : groups)[0]
    for (const row of (negated.length > 0 ? negated : groups).slice(1)) {
      const isBetter = negated.length > 0 ? row.v < best!.v && row.v !== -1 : row.v > best!.v || row.v === -1
      if (isBetter) best = row
    }
    return own ?? best
  }
  const id = permissionId(name)
  const here = of(id).find(({ t, id1, id2 }) => t === 4 && id1 === cid && id2 === cldbid)
  if (here) return meant(here)
  const skipsAll = meant(everywhere(permissionId(SKIPS_CHANNELS))) >= 1
  const channelGroup = of(id).find(({ t }) => t === 3)
  const channel = of(id).find(({ t, id1 }) => t === 2 && id1 === cid)
  const isSkipped = skipsAll || everywhere(id)?.s
  return meant(isSkipped ? everywhere(id) : (channelGroup ?? channel ?? everywhere(id)))
}

test('what the overview marks as effective is what holds', async () => {
  const { world, enter, addGroup } = await newWorld()
  const ada = enter('Ada', [ServerGroup.admin])
  const bert = enter('Bert')
  const names = [KICK, TALK, grantOf(KICK), SKIPS_CHANNELS]
  const groups = [1, 2, 3].map(() => addGroup(new Map()))
  for (let seed = 1; seed <= 5000; seed += 1) {
    const { draw, oneOf } = dice(seed)
    const some = (): Permissions => {
      const given = names.filter(() => draw(2) === 0)
      const entry = () => ({
        value: oneOf([-1, -1, 0, 1, 5, 5, 50]),
        negated: draw(4) === 0,
        skip: draw(4) === 0,
      })
      return new Map(given.map((name) => [name, entry()]))
    }
    for (const id of [ServerGroup.guest, ...groups]) world.serverGroups.get(id)!.permissions = some()
    world.channelGroups.get(oneOf([1, 3]))!.permissions = some()
    bert.channel.permissions = some()
    Object.assign(bert.person, {
      serverGroups: new Set(groups.filter(() => draw(2) === 0)),
      channelGroups: new Map([[DEN, oneOf([1, 3])]]),
      permissions: draw(2) ? some() : new Map(),
      channelPermissions: new Map(draw(3) ? [] : [[DEN, some()]]),
    })
    const cldbid = bert.person.databaseId
    const rows = ask(world, ada, 'permoverview', { cldbid, cid: DEN }) as Overview[]
    for (const name of names) {
      const held = permissionOf(world, bert, name)
      expect(held, `${name} with seed ${seed}`).toBe(markedValue(rows, name, cldbid, DEN))
    }
  }
})

test('the overview has only what the list of permissions names', async () => {
  const { world, enter } = await newWorld()
  const ada = enter('Ada', [ServerGroup.admin])
  const named = ask(world, ada, 'permissionlist', {}).map(({ permid }) => permid)
  const rows = ask(world, ada, 'permoverview', { cldbid: ada.person.databaseId })
  expect(rows.filter(({ p }) => !named.includes(p))).toEqual([])
})

test('whatever a moderator tries, nobody gets more than the moderator has, and no administrator less', async () => {
  const names = [KICK, BAN, TALK, SKIPS_CHANNELS, CHANNELS, STICKY, IDLE]
  const done = new Set<string>()
  for (let seed = 1; seed <= 60; seed += 1) {
    const { world, enter, addGroup } = await newWorld()
    const { draw, oneOf } = dice(seed)
    const strong = addGroup(permissionsFrom({ [KICK]: 60, [BAN]: 1, [TALK]: -1, [SKIPS_CHANNELS]: 1 }))
    const heldBack = permissionsFrom({ [KICK]: 30, [BAN]: 0, [TALK]: 20, [SKIPS_CHANNELS]: 0 })
    for (const entry of heldBack.values()) entry.negated = true
    const modest = addGroup(heldBack)
    const moderators = addGroup(
      permissionsFrom({ [KICK]: 30, [CHANNELS]: 2, [STICKY]: 1, [IDLE]: 20, ...powersOfModerator() }),
    )
    const limits = permissionsFrom({ [CHANNELS]: 1, [TALK]: 0, [BAN]: 0 })
    const limited = oneOf([world.serverGroups.get(ServerGroup.guest)!, world.channelGroups.get(3)!])
    limited.permissions = new Map([...limited.permissions, ...limits])
    if (draw(2)) world.channels.get(DEN)!.permissions = permissionsFrom({ [KICK]: 10, [CHANNELS]: 1 })
    const ada = enter('Ada', [ServerGroup.admin, addGroup(new Map())])
    const bert = enter('Bert', [strong, modest, moderators])
    const eve = enter('Eve', [modest, strong])
    world.clients.delete(eve.id)
    const people = [bert, enter('Cara', [strong, modest]), enter('Dan'), eve, ada]
    const places = [world.root, bert.channel, world.channels.get(2)!]
    const valuesOf = ({ person: { uid }, channel }: Client) =>
      places.flatMap((place) =>
        names.map((name) => ({
          name,
          value: permissionOf(world, { person: findPerson(world, uid), channel }, name, place),
        })),
      )
    const before = people.map(valuesOf)
    const most = before.map((own) =>
      own.map(({ name, value }, at) => {
        const ofBert = before[0]![at]!.value
        return isFreer(name, value, ofBert) ? value : ofBert
      }),
    )

    for (let count = 0; count < 100; count += 1) {
      const groups = [...world.serverGroups.keys()]
      const row = {
        ...{ sgid: oneOf(groups), ssgid: oneOf(groups), tsgid: oneOf([0, ...groups]), name: 'New' },
        ...{ cgid: oneOf([1, 2, 3]), scgid: oneOf([1, 2, 3]), tcgid: oneOf([0, 1, 2, 3]), cid: DEN },
        ...{
          cldbid: oneOf(people).person.databaseId,
          permsid: oneOf(names),
          permvalue: oneOf([-2, -1, 0, 1, 20, 60]),
        },
        ...{
          permnegated: draw(2),
          permskip: draw(2),
          tokentype: draw(2),
          tokenid1: oneOf(groups),
          tokenid2: DEN,
        },
        virtualserver_default_server_group: oneOf(groups),
        virtualserver_default_channel_group: oneOf([1, 2, 3]),
      }
      const name = oneOf(WAYS)
      const action = { action_type: oneOf([1, 2, 3]), action_id1: oneOf(groups), action_id2: DEN }
      try {
        const [answer] = ask(world, bert, name, row, ...(name === 'tokenadd' ? [action] : []))
        if (answer?.token) ask(world, people[draw(3)]!, 'tokenuse', { token: String(answer.token) })
        done.add(name)
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
      }
      for (const [index, client] of people.entries()) {
        const tooMuch = valuesOf(client).filter(({ name, value }, at) =>
          isFreer(name, value, most[index]![at]!),
        )
        const isRight = ({ name }: { name: string }) => name !== STICKY
        if (client === ada)
          expect(valuesOf(ada).filter(isRight), `after ${name} ${JSON.stringify(row)}`).toEqual(
            before.at(-1)!.filter(isRight),
          )
        expect(tooMuch, `${client.person.uid} after ${name} ${JSON.stringify(row)}`).toEqual([])
      }
    }
  }
  expect([...done].sort()).toEqual([...WAYS].sort())
})

test('a key frees only those whom its maker could free by hand', async () => {
  const { world, enter, addGroup } = await newWorld()
  const strong = addGroup(permissionsFrom({ [KICK]: 60 }))
  const heldBack = permissionsFrom({ [KICK]: 0 })
  heldBack.get(KICK)!.negated = true
  const restrained = addGroup(heldBack)
  const bert = enter('Bert', [addGroup(permissionsFrom({ [KICK]: 30, ...powersOfModerator() }))])
  const gives = { tokentype: 0, tokenid1: ServerGroup.guest, tokenid2: 0 }
  const frees = { action_type: 2, action_id1: restrained }
  const useKey = (client: Client) =>
    ask(world, client, 'tokenuse', { token: String(ask(world, bert, 'tokenadd', gives, frees)[0]!.token) })
  const [cara, dan] = [enter('Cara', [strong, restrained]), enter('Dan', [restrained])]
  expect(() => useKey(cara)).toThrow('insufficient')
  useKey(dan)
  expect([cara, dan].map(({ person }) => person.serverGroups.has(restrained))).toEqual([true, false])

  // Nor does one help that its maker has put aside for worse times.
  const loose = permissionsFrom({ [STICKY]: 0 })
  loose.get(STICKY)!.negated = true
  const key = { ...gives, tokenid1: addGroup(loose) }
  const [{ token } = { token: '' }] = ask(world, bert, 'tokenadd', key)
  bert.person.serverGroups.add(addGroup(permissionsFrom({ [STICKY]: 1 })))
  expect(() => ask(world, bert, 'tokenuse', { token: String(token) })).toThrow('insufficient')
})

test.each<{ has: Record<string, number>; command: string; row: Record<string, string | number> }>([
  { has: { [IDLE]: 4 }, command: 'clientaddperm', row: { permsid: IDLE, permvalue: 0 } },
  { has: { [IDLE]: 4 }, command: 'servergroupaddperm', row: { sgid: 2, permsid: IDLE, permvalue: -1 } },
  { has: { [ENTRIES]: 2 }, command: 'clientaddperm', row: { permsid: ENTRIES, permvalue: -2 } },
  { has: { [SKIPS_CHANNELS]: 1 }, command: 'clientaddperm', row: { permsid: SKIPS_CHANNELS, permvalue: 0 } },
  { has: { [STICKY]: 1 }, command: 'channelgroupaddperm', row: { cgid: 1, permsid: STICKY, permvalue: 0 } },
  { has: { [STICKY]: 0 }, command: 'channelgroupdelperm', row: { cgid: 1, permsid: STICKY } },
  { has: { [STICKY]: 0 }, command: 'serveredit', row: { virtualserver_default_channel_admin_group: 4 } },
  { has: { [STICKY]: 0 }, command: 'serveredit', row: { virtualserver_default_channel_group: 4 } },
  { has: {}, command: 'clientdbdelete', row: { cldbid: 2 } },
])('a moderator with $has gets nowhere by $command $row', async ({ has, command, row }) => {
  const { world, enter, addGroup } = await newWorld()
  const bert = enter('Bert', [addGroup(permissionsFrom({ ...has, ...powersOfModerator() }))])
  bert.person.channelGroups = new Map([
    [2, 3],
    [DEN, 2],
  ])
  const eve = enter('Eve')
  eve.person.permissions = permissionsFrom({ [BAN]: 1, i_client_needed_permission_modify_power: 75 })
  world.clients.delete(eve.id)
  const usual = world.channelGroups.get(3)!
  world.channelGroups.set(4, record({ ...usual, id: 4, permissions: new Map() }))
  const ofMakers = world.channelGroups.get(1)!
  for (const group of [usual, ofMakers, world.serverGroups.get(ServerGroup.guest)!])
    group.permissions = new Map([...group.permissions, ...permissionsFrom({ [STICKY]: 1 })])
  const { databaseId } = bert.person
  expect(() => ask(world, bert, command, { cldbid: databaseId, ...row })).toThrow('insufficient')
})

test('whatever administrators take from their group or themselves, they can take back', async () => {
  const { world, enter } = await newWorld()
  const ada = enter('Ada', [ServerGroup.admin])
  const sgid = ServerGroup.admin
  const { permissions: atFirst } = world.serverGroups.get(sgid)!
  const names = [...atFirst.keys()].map((permsid) => ({ sgid, permsid }))
  ask(world, ada, 'servergroupdelperm', ...names)
  expect(ask(world, ada, 'permissionlist', {})).not.toEqual([])
  for (const [permsid, { value: permvalue }] of atFirst)
    ask(world, ada, 'servergroupaddperm', { sgid, permsid, permvalue })
  expect(world.serverGroups.get(sgid)!.permissions).toEqual(atFirst)
  expect(() => ask(world, ada, 'servergroupcopy', { ssgid: 3, tsgid: sgid })).toThrow('nothing is copied')

  const own = { cldbid: ada.person.databaseId, permsid: 'i_client_permission_modify_power' }
  ask(world, ada, 'clientaddperm', { ...own, permvalue: 0 })
  ask(world, ada, 'clientdelperm', own)
})

test.each([
  { way: 'leaves the group', command: 'servergroupdelclient', whose: 'Ada' },
  { way: 'is taken out by the other', command: 'servergroupdelclient', whose: 'Bert' },
  { way: 'takes the rights out of it', command: 'servergroupdelperm', whose: 'Ada' },
  { way: 'takes back what is hers alone', command: 'clientdelperm', whose: 'Ada' },
])('an administrator whom a group holds back with all others $way', async ({ command, whose }) => {
  const { world, enter, addGroup } = await newWorld()
  const names = [...world.serverGroups.get(ServerGroup.admin)!.permissions.keys()]
  const nothing: Permissions = new Map(names.map((name) => [name, { value: 0, negated: true, skip: true }]))
  const sgid = addGroup(nothing)
  const administrators = ['Ada', 'Bert'].map((name) => enter(name, [ServerGroup.admin, sgid]))
  const [{ person }] = administrators as [Client]
  if (command === 'clientdelperm') Object.assign(person, { permissions: nothing, serverGroups: new Set([1]) })
  const actor = administrators.find((client) => client.person.uid === whose)!
  const ids = { sgid, cldbid: person.databaseId }
  ask(world, actor, command, ...names.map((permsid) => ({ ...ids, permsid })))
  expect(permissionOf(world, administrators[0]!, KICK)).toBe(75)
})

test('the last administrator stays one, whichever way she would go', async () => {
  const { world, enter } = await newWorld()
  const ada = enter('Ada', [ServerGroup.admin])
  const member = { sgid: ServerGroup.admin, cldbid: ada.person.databaseId }
  const key = { tokentype: 0, tokenid1: ServerGroup.member, tokenid2: 0 }
  const leaving = { action_type: 2, action_id1: ServerGroup.admin }
  const [{ token } = { token: '' }] = ask(world, ada, 'tokenadd', key, leaving)
  expect(() => ask(world, ada, 'servergroupdelclient', member)).toThrow('the last administrator')
  expect(() => ask(world, ada, 'tokenuse', { token: String(token) })).toThrow('the last administrator')
  const bert = enter('Bert', [ServerGroup.admin])
  ask(world, ada, 'servergroupdelclient', member)

  world.clients.delete(bert.id)
  const powers = { b_client_delete_dbproperties: 1, i_server_group_member_remove_power: 75 }
  ada.person.permissions = permissionsFrom(powers)
  const forget = { cldbid: bert.person.databaseId }
  expect(() => ask(world, ada, 'clientdbdelete', forget)).toThrow('the last administrator')
})

const WAYS = [
  ...['server', 'channel'].flatMap((kind) =>
    ['addperm', 'delperm', 'add', 'copy', 'del'].map((act) => `${kind}group${act}`),
  ),
  ...['channel', 'client', 'channelclient'].flatMap((kind) => [`${kind}addperm`, `${kind}delperm`]),
  ...['servergroupaddclient', 'servergroupdelclient', 'setclientchannelgroup', 'tokenadd', 'serveredit'],
  'clientdbdelete',
]

/** Whoever may do all of this might be tempted. */
function powersOfModerator(): Record<string, number> {
  const acts = ['modify', 'member_add', 'member_remove', 'self_add', 'self_remove'].map(
    (act) => `${act}_power`,
  )
  const powers = [
    ...['server', 'channel'].flatMap((kind) => acts.map((act) => `i_${kind}_group_${act}`)),
    ...['i_permission_modify_power', 'i_channel_permission_modify_power', 'i_client_permission_modify_power'],
  ]
  const rights = ['servergroup_create', 'servergroup_delete', 'channelgroup_create', 'channelgroup_delete']
  rights.push('token_add', 'token_use', 'modify_default_servergroup', 'modify_default_channelgroup')
  rights.push('modify_default_channeladmingroup')
  return Object.fromEntries([
    ['b_client_delete_dbproperties', 1],
    ...powers.map((power) => [power, 74]),
    ...rights.map((right) => [`b_virtualserver_${right}`, 1]),
  ])
}
