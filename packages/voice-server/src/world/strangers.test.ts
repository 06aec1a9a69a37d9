import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Link } from '@brondal/voice-link/link.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { COMMANDS } from '../commands/table.ts'
import { createFloodGuard } from '../flood.ts'
import { openWorld } from '../open-world.ts'
import { charge } from './bills.ts'
import { createClient, enterServer } from './clients.ts'
import { ServerGroup } from './default-groups.ts'
import { waitForFileBytes } from './file-traffic.ts'
import { tell } from './notify.ts'
import { findPerson } from './people.ts'
import { permissionsFrom } from './permissions.ts'
import type { Client } from './world.ts'

type Row = Record<string, string>

const READER = { sendCommand() {} } as Partial<Link> as Link

async function open() {
  const world = await openWorld({}, '127.0.0.1')
  onTestFinished(async () => {
    for (const { removal } of world.channels.values()) clearTimeout(removal)
    await world.transfers.close()
  })
  const enter = (nickname: string, address: string, groups: number[] = []) => {
    const person = findPerson(world, nickname)
    for (const id of groups) person.serverGroups.add(id)
    const client = createClient({
      person,
      channel: world.channels.get(2)!,
      properties: { client_nickname: nickname },
      link: null,
      address,
    })
    enterServer(world, client)
    return client
  }
  const ask = (client: Client, name: string, row: Row) =>
    void COMMANDS[name]!({ world, client, row, rows: [row], switches: [], reply: () => {} })
  return { world, enter, ask }
}

test.each([
  {
    room: 'channels',
    addresses: 5,
    command: 'channelcreate',
    row: (count: number): Row => ({ channel_name: `Room ${count}` }),
  },
  {
    room: 'messages',
    addresses: 21,
    command: 'messageadd',
    row: (): Row => ({ cluid: 'Ada', subject: 'Hi', message: 'x'.repeat(8000) }),
  },
])(
  'strangers of $addresses addresses take all the room for $room that they get, and friends still find some',
  async ({ addresses, command, row }) => {
    const { world, enter, ask } = await open()
    // So that they can be quick.
    const everyone = world.serverGroups.get(ServerGroup.guest)!
    everyone.permissions = new Map([
      ...everyone.permissions,
      ...permissionsFrom({ b_client_ignore_antiflood: 1 }),
    ])
    enter('Ada', '192.0.2.1')
    ask(enter('Bob', '192.0.2.3'), 'messageadd', { cluid: 'Ada', subject: 'Hi', message: 'See you at eight' })
    let count = 0
    for (let address = 1; address <= addresses; address += 1) {
      const eve = enter(`Eve ${address}`, `203.0.113.${address}`)
      const takeAll = () => {
        for (const most = count + 300; count < most; count += 1) ask(eve, command, row(count))
      }
      expect(takeAll).toThrow('no room left')
    }
    ask(enter('Guest', '192.0.2.2'), command, row(count + 1))
    ask(enter('Member', '203.0.113.1', [ServerGroup.member]), command, row(count + 2))
    expect(world.offlineMessages[0]).toMatchObject({ senderUid: 'Bob' })
  },
)

test('however much a stranger writes, the words of others stay, also for somebody whose line is dead', async () => {
  const { world, enter, ask } = await open()
  const cara = enter('Cara', '192.0.2.2')
  const deadLine: Partial<Link> = { readUntil: 0, backlog: 0, ask() {}, sendCommand() {} }
  cara.link = deadLine as Link
  const say = (client: Client, msg: string) => {
    ask(client, 'sendtextmessage', { targetmode: '3', msg })
    ask(client, 'sendtextmessage', { targetmode: '1', target: `${cara.id}`, msg })
  }
  say(enter('Member', '192.0.2.1', [ServerGroup.member]), 'See you at eight')
  say(enter('Guest', '192.0.2.3'), 'Fine')
  const words = [{ text: 'See you at eight' }, { text: 'Fine' }]
  const eves = [enter('Eve', '203.0.113.1'), enter('Eva', '203.0.113.1')]
  vi.useFakeTimers({ toFake: ['Date'] })
  for (let count = 0; count < 20; count += 1) {
    vi.setSystemTime(Date.now() + 600_000)
    say(eves[count % 2]!, 'x'.repeat(8000))
  }
  vi.useRealTimers()
  for (const kept of [world.root.messages, cara.unheard]) {
    expect(kept.slice(0, 2)).toMatchObject(words)
    expect(kept.length).toBeLessThan(15)
  }
  for (let count = 0; count < 600; count += 1) say(eves[count % 2]!, 'x')
  for (const kept of [world.root.messages, cara.unheard]) expect(kept.slice(0, 2)).toMatchObject(words)
  // From one more address, strangers drive out each other, and no member.
  say(enter('Eli', '203.0.113.2'), 'x')
  expect(world.root.messages[0]).toMatchObject(words[0]!)
})

test('whoever comes later reads what a host has asked together with the answers of friends without a group', async () => {
  const { world, enter, ask } = await open()
  const host = enter('Ada', '192.0.2.1', [ServerGroup.member])
  const friends = [enter('Bob', '192.0.2.2'), enter('Cara', '192.0.2.3')]
  vi.useFakeTimers({ toFake: ['Date'] })
  for (let minute = 0; minute < 120; minute += 1) {
    vi.setSystemTime(Date.now() + 60_000)
    ask(minute % 10 ? friends[minute % 2]! : host, 'sendtextmessage', { targetmode: '3', msg: `${minute}` })
  }
  const lastLines = Array.from({ length: 80 }, (_, at) => `${at + 40}`)
  expect(world.root.messages.map(({ text }) => text)).toEqual(lastLines)

  // Also where the friends are alone, and write faster than yesterday.
  for (let line = 0; line < 120; line += 1) {
    vi.setSystemTime(Date.now() + (line < 50 ? 600_000 : 10_000))
    ask(friends[line % 2]!, 'sendtextmessage', { targetmode: '2', target: '2', msg: `${line}` })
  }
  vi.useRealTimers()
  expect(world.channels.get(2)!.messages.map(({ text }) => text)).toEqual(lastLines)
})

test('three hundred people of one address come at once, and all that their programs ask for is answered', async () => {
  const { world, enter } = await open()
  for (let count = 0; count < 300; count += 1) {
    const check = createFloodGuard(world, enter(`Pupil ${count}`, '192.0.2.1'))
    for (let asked = 0; asked < 15; asked += 1) check('clientupdate', 80)
  }
})

test('whoever answers somebody who reads nothing learns that, and is taken for no flood', async () => {
  const { enter, ask } = await open()
  const [ada, eve] = [enter('Ada', '192.0.2.1'), enter('Eve', '203.0.113.1')]
  eve.link = { backlog: 2_000_000 } as Link
  const row = { targetmode: '1', target: `${eve.id}`, msg: 'Hi' }
  expect(() => ask(ada, 'sendtextmessage', row)).toThrow('no room left')
})

test('where files go only so fast, whoever begins hundreds of them holds up nobody else', async () => {
  const { world, enter } = await open()
  world.properties.virtualserver_max_download_total_bandwidth = '1000000'
  const [ada, eve] = [enter('Ada', '192.0.2.1'), enter('Eve', '203.0.113.1')]
  let isOver = false
  const begin = (client: Client) => waitForFileBytes(world, client, 'downloaded', 50_000, () => isOver)
  for (let count = 0; count < 300; count += 1) begin(eve)
  expect(begin(ada)).toBeCloseTo(100, -1)
  expect(begin(eve)).toBeGreaterThan(10_000)
  isOver = true
  expect(begin(ada)).toBeCloseTo(50, -1)
})

test('who sets up many channels is not held up, and who hides and shows them without end is', async () => {
  const { world, enter, ask } = await open()
  enter('Ada', '192.0.2.1').link = READER
  const eve = enter('Eve', '203.0.113.1')
  ask(eve, 'channelcreate', { channel_name: 'House' })
  const cid = `${eve.channel.id}`
  for (let count = 0; count < 40; count += 1)
    ask(eve, 'channelcreate', { cpid: cid, channel_name: `Room ${count}` })
  const show = (permvalue: string) =>
    charge(world, eve, 'channeladdperm', () =>
      ask(eve, 'channeladdperm', { cid, permsid: 'i_channel_needed_view_power', permvalue }),
    )
  for (const power of ['50', '0']) await show(power)
  const goOn = async () => {
    for (let count = 0; count < 10; count += 1) for (const power of ['50', '0']) await show(power)
  }
  await expect(goOn()).rejects.toThrow('flooding')
})

test('no channel of a stranger looks like another one', async () => {
  const { world, enter, ask } = await open()
  const [ada, eve] = [enter('Ada', '192.0.2.1', [ServerGroup.admin]), enter('Eve', '203.0.113.1')]
  for (const channel_name of ['Lobby ', 'Lob\u200Bby', 'L\u043Ebby', 'Lo\u1472by'])
    expect(() => ask(eve, 'channelcreate', { channel_name })).toThrow('in use')
  ask(eve, 'channelcreate', { channel_name: '\u202EybboL' })
  ask(ada, 'channelcreate', { channel_name: 'L\u043Ebby' })
  const names = [...world.channels.values()].map(({ properties }) => properties.channel_name)
  expect(names.slice(-2)).toEqual(['ybboL', 'L\u043Ebby'])
})

test('what an older server has kept keeps its name, and nobody puts a twin beside it', async () => {
  const { world, enter, ask } = await open()
  const kept = '/cafe\u0301 '
  world.files.addFolder(2, kept)
  const eve = enter('Eve', '203.0.113.1')
  expect(() => ask(eve, 'ftcreatedir', { cid: '2', dirname: kept })).toThrow('exists')
})

test('however much strangers have others read, or a member who shows their rooms, a short line still goes out', async () => {
  const { world, enter } = await open()
  const ada = enter('Ada', '192.0.2.1')
  const bob = enter('Bob', '192.0.2.2', [ServerGroup.member])
  const eve = enter('Eve', '203.0.113.1')
  for (const client of [ada, eve]) client.link = READER
  const write = (client: Client, characters: number) => {
    const msg = 'x'.repeat(characters)
    const work = () => tell([ada, eve], 'notifytextmessage', { msg })
    return charge(world, client, `sendtextmessage msg=${msg}`, work)
  }
  await write(ada, 8000)
  const show = async () => {
    await nextTurn()
    tell([ada], 'notifychannelshow', { channel_name: 'x'.repeat(100_000) })
  }
  for (const client of [eve, bob]) await charge(world, client, 'channeladdperm', show)
  for (const client of [ada, bob]) {
    await expect(write(client, 2000)).rejects.toThrow('flooding')
    await expect(charge(world, client, 'channeladdperm', show)).rejects.toThrow('flooding')
    await write(client, 20)
  }
})
