import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { expect, onTestFinished, test } from 'vitest'
import { openWorld } from '../open-world.ts'
import { activeBan, addBan, joinHalves } from '../world/bans.ts'
import { createClient, enterServer } from '../world/clients.ts'
import { ServerGroup } from '../world/default-groups.ts'
import { findPerson } from '../world/people.ts'
import { COMMANDS } from './table.ts'

const visit = { uid: 'Eve', address: '203.0.113.7', names: ['Eve'] }

async function open() {
  const world = await openWorld({}, '127.0.0.1')
  onTestFinished(() => world.transfers.close())
  const enter = (nickname: string, address: string) => {
    const properties = { client_nickname: nickname }
    const channel = world.channels.get(2)!
    const client = createClient({
      person: findPerson(world, nickname),
      channel,
      properties,
      link: null,
      address,
    })
    enterServer(world, client)
    return client
  }
  return { world, enter }
}

test('a ban keeps somebody out with their address, and lets both in again as one', async () => {
  const { world, enter } = await open()
  const ada = enter('Ada', '127.0.0.1')
  ada.person.serverGroups.add(ServerGroup.admin)
  const eve = enter('Eve', visit.address)
  const ask = (name: string, row: Record<string, string>) => {
    const answer: RowOut[] = []
    const reply = (rows: RowOut | RowOut[]) => void answer.push(...[rows].flat())
    COMMANDS[name]!({ world, client: ada, row, rows: [row], switches: [], reply })
    return answer
  }
  ask('banclient', { clid: String(eve.id), time: '0' })
  expect(activeBan(world, { ...visit, uid: 'Somebody' })).toBeDefined()
  const rows = ask('banlist', {})
  expect(rows).toMatchObject([{ uid: 'Eve', lastnickname: 'Eve', ip: visit.address }])
  ask('bandel', { banid: String(rows[0]!.banid) })
  expect(activeBan(world, visit)).toBeUndefined()
})

test.each([
  { ban: 'the server makes for a flood of Eve', uid: 'Eve', invokerName: '', out: ['Eve', 'Mallory'] },
  { ban: 'it makes for one of Bert', uid: 'Bert', invokerName: '', out: ['Eve', 'Mallory', 'Bert'] },
  { ban: 'Ada gives Eve', uid: 'Eve', invokerName: 'Ada', out: ['Eve', 'Mallory', 'Bert'] },
])('of a house with the member Bert, the ban that $ban keeps out $out', async ({ uid, invokerName, out }) => {
  const { world, enter } = await open()
  enter('Bert', visit.address).person.serverGroups.add(ServerGroup.member)
  addBan(world, { uid, address: visit.address, reason: '', invokerName, invokerUid: invokerName, seconds: 0 })
  const isOut = (name: string) => activeBan(world, { ...visit, uid: name, names: [name] }) !== undefined
  expect(['Eve', 'Mallory', 'Bert'].filter(isOut)).toEqual(out)
})

test('the two halves that an older server has made of a ban come together', async () => {
  const { world } = await open()
  const terms = { reason: 'spam', invokerName: 'Ada', invokerUid: 'Ada', seconds: 0 }
  addBan(world, { address: '203.0.113.1', ...terms })
  addBan(world, { address: visit.address, ...terms })
  addBan(world, { uid: visit.uid, ...terms })
  addBan(world, { uid: 'Mallory', ...terms })
  expect(joinHalves(world.bans).map(({ uid, address }) => [uid, address])).toEqual([
    [undefined, '203.0.113.1'],
    [visit.uid, visit.address],
    ['Mallory', undefined],
  ])
})
