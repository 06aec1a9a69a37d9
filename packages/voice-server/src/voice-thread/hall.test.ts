import { expect, test } from 'vitest'
import type { Client } from './client.ts'
import { createHall } from './hall.ts'
import type { Presence } from './messages.ts'
import { testClient } from './testing.ts'

function hallWith(names: Record<string, { at?: number } & Partial<Presence>>) {
  const hall = createHall()
  const clients = Object.entries(names).map(([name, { at = 0, ...presence }], index) => {
    const client = testClient(index + 1)
    hall.place(client, { ...client.presence, ...presence }, at)
    return { name, client }
  })
  const find = (wanted: string) => clients.find(({ name }) => name === wanted)!.client
  const nameOf = (client: Client) => clients.find((one) => one.client === client)!.name
  return {
    hall,
    find,
    heardBy: (name: string, saidAt: number) => [...hall.audienceOf(find(name), saidAt).listeners].map(nameOf),
  }
}

test.each([
  { when: 'all are there', saidAt: 200, heard: ['Ada', 'Bert'] },
  { when: 'it was said before somebody came', saidAt: 50, heard: ['Ada'] },
])('those hear it who are with the speaker when $when', ({ saidAt, heard }) => {
  const { heardBy } = hallWith({ Ada: {}, Deaf: { isDeaf: true }, Eve: { channelId: 2 }, Bert: { at: 100 } })
  expect(heardBy('Ada', saidAt)).toEqual(heard)
})

test('what was said in the last channel is not heard in the new one', () => {
  const { hall, find, heardBy } = hallWith({ Ada: {}, Bert: {}, Eve: { channelId: 2 } })
  const ada = find('Ada')
  hall.place(ada, { ...ada.presence, channelId: 2 }, 1000)
  expect(heardBy('Ada', 990)).toEqual([])
  expect(heardBy('Ada', 1010)).toEqual(['Eve', 'Ada'])
  expect(heardBy('Bert', 1010)).toEqual(['Bert'])
})

test.each([
  { when: 'the channel asks for nothing', presence: {}, crowd: 0, may: true },
  {
    when: 'the channel asks for more',
    presence: { neededTalkPower: 20, talkPower: 10 },
    crowd: 0,
    may: false,
  },
  {
    when: 'somebody has the floor',
    presence: { neededTalkPower: 20, talkPower: Infinity },
    crowd: 0,
    may: true,
  },
  { when: 'too many are there', presence: {}, crowd: 2, may: false },
  { when: 'one of them is a music bot', presence: {}, crowd: 3, may: true },
])('who may talk when $when', ({ presence, crowd, may }) => {
  const { hall, find } = hallWith({ Ada: presence, Bert: {}, Jukebox: { isPerson: false } })
  hall.setCrowd(crowd)
  expect(hall.mayTalk(find('Ada'))).toBe(may)
})
