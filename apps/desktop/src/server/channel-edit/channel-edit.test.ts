/*
 * Checks how channels are created, edited, described and deleted, with two people on a test
 * server: Ada, who may do much, and Bert, a guest. Every test gets a new server and new sessions,
 * so none sees the channels of another. Often one person acts and the other looks or tries to
 * join, and idOf waits until the change has reached the model of whoever looks.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestSession } from '../../session/test-session.ts'
import { joinChannel } from '../channels/join.ts'
import { openTestServer, type TestServer } from '../testing.ts'
import { createChannel } from './create.ts'
import { deleteChannel } from './delete.ts'
import { getChannelEditDetails } from './details.ts'
import { editChannel } from './edit.ts'
import { newChannelType } from './new-type.ts'

let server: TestServer
let ada: TestSession
let bert: TestSession

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  server = await openTestServer()
  ada = await server.enter('Ada')
  bert = await server.enter('Bert')
})

afterEach(async () => {
  // Closed before the mocks are restored, so that the console stays quiet meanwhile.
  await server.close()
  vi.restoreAllMocks()
})

/** The channel's tree id, once this person sees it. */
const idOf = ({ session }: TestSession, name: string) =>
  soon(() => {
    const channel = [...session.model.channelMap.values()].find((channel) => channel.name === name)
    expect(channel).toBeDefined()
    return `ch-${channel!.id}`
  })

test('a channel keeps out whom it should, until it goes with the people in it', async () => {
  const parentChannelId = await idOf(ada, 'Workshop')
  const after = await idOf(ada, 'Bench 1')
  const asked = {
    channelType: 'permanent',
    password: 'secret',
    maxClients: 1,
    neededPowers: { join: 60, view: 0 },
  } as const
  await createChannel(ada.session, { name: 'Den', parentChannelId, orderAfterChannelId: after, ...asked })
  const den = await idOf(bert, 'Den')
  expect(await getChannelEditDetails(ada.session, { channelId: den, refresh: true })).toMatchObject({
    ...{ passwordSet: true, maxClients: 1, orderAfterChannelId: after },
    neededPowers: { join: 60, view: 0 },
  })
  // The password is the right one, but it does not help against a needed power of 60.
  await expect(joinChannel(bert.session, den, 'secret')).rejects.toThrow()

  // An empty password takes the old one away. The limit of one person stays, and Bert is that one,
  // so the channel is occupied when it is deleted.
  await editChannel(ada.session, { channelId: den, password: '', neededPowers: { join: 0 } })
  await joinChannel(bert.session, den)
  await deleteChannel(ada.session, den)
  await soon(() => expect(bert.names()).not.toContain('Den'))
  expect(ada.log.filter((line) => line.startsWith('Channel '))).toEqual([
    'Channel „Den“ erstellt',
    'Channel aktualisiert',
    'Channel „Den“ gelöscht',
  ])
})

test('nobody slips into a new channel before it asks for its powers', async () => {
  const client = ada.session.service.requireConnectedClient()
  const { execCommand } = client
  // The command that sets single powers never gets an answer here, so the power can only have come
  // along with the creation itself. Other commands reach the real function, which needs `client`
  // as its `this`.
  vi.spyOn(client, 'execCommand').mockImplementation((name, ...rest) =>
    name === 'channeladdperm' ? new Promise(() => {}) : execCommand.call(client, name, ...rest),
  )
  const request = { name: 'Den', channelType: 'permanent', neededPowers: { join: 60 } } as const
  // Not awaited, because it cannot succeed while the powers stay unanswered.
  createChannel(ada.session, request).catch(() => {})
  await expect(joinChannel(bert.session, await idOf(bert, 'Den'))).rejects.toThrow()
})

test('a guest makes a temporary channel, and hears which power was too much', async () => {
  const channelType = newChannelType(bert.session)
  expect([newChannelType(ada.session), channelType]).toEqual(['permanent', 'temporary'])
  // The hidden signs around the name are missing from the channel that the server announces, and
  // creating has to recognise it all the same.
  const request = { name: '\u202BTent\u202C', channelType, neededPowers: { join: 60, modify: 40 } }
  // The channel is made although the join power of 60 is refused. The answer names that one alone,
  // as the 40 for changing it is accepted.
  const incomplete = await createChannel(bert.session, request)
  const channelId = await idOf(ada, 'Tent')
  expect(incomplete).toMatchObject({
    channelId,
    error: expect.stringMatching(/:\ni_channel_needed_join_power: .+$/),
  })
  // Bert has been moved into his own channel. Tree ids carry 'ch-' in front, so 'ch-12' gives 12n.
  await soon(() => expect(bert.session.model.ownChannelId).toBe(BigInt(channelId.slice(3))))
  // The server shows guests no permissions. What they have set themselves they know.
  const details = await getChannelEditDetails(bert.session, { channelId, refresh: true })
  // The refused power was not noted and reads as 0, while the accepted 40 was.
  expect(details.neededPowers).toMatchObject({ join: 0, modify: 40 })

  const tooLong = { channelId, description: 'x'.repeat(9000) }
  await expect(editChannel(bert.session, tooLong)).rejects.toThrow('Beschreibung: höchstens 8192 Zeichen')
})

test('a description that somebody may not read is something else than none', async () => {
  const channelId = await idOf(ada, 'Kitchen table')
  const descriptionOf = async ({ session }: TestSession) =>
    (await getChannelEditDetails(session, { channelId, refresh: true })).description
  expect([await descriptionOf(ada), await descriptionOf(bert)]).toEqual(['', ''])
  const neededPowers = { descriptionView: 50 }
  await editChannel(ada.session, { channelId, description: 'For some', neededPowers })
  // Null tells that there is a text to keep, where '' would tell that there is none.
  expect([await descriptionOf(ada), await descriptionOf(bert)]).toEqual(['For some', null])
})
