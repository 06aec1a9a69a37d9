import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newClientEntry } from '../clients/entry.ts'
import type { SessionFollower } from '../followers.ts'
import type { Session } from '../session.ts'
import { allowProtocolSounds } from '../sounds/emit.ts'
import { createTestClient, createTestSession } from '../testing.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** We are in channel 7, with the id 1. */
function openSession(...followers: SessionFollower[]) {
  const session = createTestSession(followers)
  Object.assign(session.model, { client: createTestClient({ id: 1 }), state: 'connected', ownChannelId: 7n })
  allowProtocolSounds(session)
  return session
}

const ada = {
  clid: '5',
  cfid: '0',
  ctid: '7',
  reasonid: '0',
  client_nickname: 'Ada',
  client_unique_identifier: 'ada=',
  client_type: '0',
  client_servergroups: '6,8',
  client_talk_request: '1',
  client_talk_request_msg: 'please',
  client_country: ' SE ',
}

test('a client is followed from its entry to its leave', () => {
  const { hear, model, sent } = openSession()
  hear('notifycliententerview', ada)
  expect(model.clientMap.get(5)).toMatchObject({
    nickname: 'Ada',
    channelID: 7n,
    uid: 'ada=',
    serverGroups: ['6', '8'],
    country: 'SE',
    talkRequest: true,
    talkRequestMessage: 'please',
  })
  hear('notifyclientupdated', {
    clid: '5',
    client_away: '1',
    client_icon_id: '-1',
    client_unique_identifier: '',
  })
  expect(model.clientMap.get(5)).toMatchObject({
    away: true,
    iconId: 4294967295,
    uid: 'ada=',
    talkRequest: true,
  })

  // Whoever is only shown again has not come anew.
  hear('notifycliententerview', ada)
  hear('notifyclientmoved', { clid: '5', ctid: '8', reasonid: '1', invokername: 'Bob' })
  expect(model.clientMap.get(5)).toMatchObject({ channelID: 8n })
  hear('notifycliententerview', ada)
  hear('notifyclientleftview', { clid: '5', reasonid: '8' })
  expect([model.clientMap.size, model.clientProperties.size]).toEqual([0, 0])
  // The server often keeps to itself where somebody was.
  expect(sent('connection.soundTriggered').map(({ key }) => key)).toEqual([
    ...['user.joined.connect', 'user.left.moved'],
    ...['user.joined.connect', 'user.left.disconnect'],
  ])
})

test('whoever gets the id of somebody who left unseen inherits nothing', () => {
  const { hear, model } = openSession()
  hear('notifycliententerview', { ...ada, client_description: 'Host', client_away: '1' })
  hear('notifycliententerview', {
    clid: '5',
    ctid: '8',
    client_nickname: 'Bob',
    client_unique_identifier: 'bob=',
  })
  expect(model.clientMap.get(5)).toEqual({
    ...newClientEntry(5),
    nickname: 'Bob',
    uid: 'bob=',
    channelID: 8n,
  })
  expect(model.clientProperties.get(5)).not.toHaveProperty('client_description')
})

test('whoever follows a command finds the session as it is afterwards, even when another one fails', () => {
  const heard: unknown[] = []
  const whereAdaIs = ({ model }: Session) => void heard.push(model.clientMap.get(5)?.channelID)
  const fails = () => {
    throw new Error('A fault of its own.')
  }
  const { hear } = openSession(
    { commands: { notifyclientmoved: fails } },
    { commands: { notifyclientmoved: whereAdaIs, notifyclientleftview: whereAdaIs } },
  )
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  hear('notifycliententerview', ada)
  hear('notifyclientmoved', { clid: '5', ctid: '8' })
  hear('notifyclientleftview', { clid: '5' })
  expect(heard).toEqual([8n, undefined])
  expect(logged).toHaveBeenCalledOnce()
  logged.mockRestore()
})

test('the own client keeps its own away state, and its moves move the session', () => {
  const { hear, model } = openSession()
  Object.assign(model, { away: true, awayMessage: 'Tea' })
  hear('notifycliententerview', { ...ada, clid: '1' }, ada)
  hear('notifyclientupdated', { clid: '1', client_away: '0', client_away_message: '' })
  expect(model.clientMap.get(1)).toMatchObject({ away: true, awayMessage: 'Tea' })

  const adaTalks = () => {
    hear('notifyclientupdated', { clid: '5', client_flag_talking: '1' })
    return isAdaTalking()
  }
  const isAdaTalking = () => model.clientVisualState.get(5)?.talking
  expect(adaTalks()).toBe(true)
  hear('notifyclientmoved', { clid: '1', ctid: '9', reasonid: '0' })
  expect(model.ownChannelId).toBe(9n)
  expect(isAdaTalking()).toBe(false)
  hear('notifyclientmoved', { clid: '5', ctid: '9', reasonid: '0' })
  expect(adaTalks()).toBe(true)
  hear('notifyclientmoved', { clid: '5', ctid: '3', reasonid: '0' })
  expect(isAdaTalking()).toBe(false)
})

test('descriptions leave a channel where it is, edits move it', () => {
  const { hear, model } = openSession()
  hear('channellist', { cid: '1', channel_order: '0' }, { cid: '2', channel_order: '1' })
  hear('channellistfinished')
  hear('notifychanneldescriptionchanged', { cid: '2', channel_order: '0', channel_description: 'Welcome' })
  expect(model.channelMap.get(2n)).toMatchObject({ order: 1n, description: 'Welcome' })
  hear('notifychanneledited', { cid: '2', channel_order: '0' })
  expect([...model.channelMap.values()].map(({ order }) => order)).toEqual([2n, 0n])
})

test('the licence of the first packet counts until the server has told its own', () => {
  const { hear, model } = openSession()
  hear('initivexpand', { lt: '3' })
  expect(model.earlyLicenseId).toBe(3)
  hear('initivexpand', { license: '7', lt: '3' })
  expect(model.earlyLicenseId).toBe(0)
})
