import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import { newClientEntry } from '../clients/entry.ts'
import { createClientTypes } from '../clients/types.ts'
import { createTestCore } from '../testing.ts'
import { createBulkMoveSounds } from './bulk-move.ts'
import { createSoundCues } from './cues.ts'

const { UserAction, Moved, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId
const [OWN, BOB, EVE, QUERY] = [1, 2, 3, 4]

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** We and Bob are in channel 1, Eve and a query client in channel 2. */
function openSession() {
  const handleSelfServerLeave = vi.fn()
  const core = createTestCore({
    ownClientId: () => OWN,
    handleSelfServerLeave,
    isSelfInvoker: ({ invokerid }) => invokerid === `${OWN}`,
  })
  const { model, service } = core
  const subjects = [createSoundCues(core), createBulkMoveSounds(core)]
  Object.assign(service, createClientTypes(core), ...subjects)
  for (const id of [OWN, BOB, EVE, QUERY]) {
    const channelID = id === OWN || id === BOB ? 1n : 2n
    model.clientMap.set(id, { ...newClientEntry(id), channelID, type: id === QUERY ? 1 : 0 })
  }
  Object.assign(model, { state: 'connected', ownChannelId: 1n })
  service.allowProtocolSounds(true)

  const move = (clientId: number, to: number, reasonId: number = UserAction) => {
    const channelFrom = model.clientMap.get(clientId)?.channelID ?? null
    const isSelf = clientId === OWN
    const channelTo = BigInt(to)
    service.playClientMovedSounds({ clientId, channelFrom, channelTo, reasonId, isSelf, invokerName: '' })
  }
  const heard = () => core.sent('connection.soundTriggered').map(({ key }) => key)
  return { ...core, move, heard, handleSelfServerLeave, subjects }
}

const row = (values: Record<string, string | number>): NotifyRow =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, String(value)]))

type Values = Record<string, number>

test.each<{ who: string; enters?: Values; leaves?: Values; heard: string[] }>([
  {
    who: 'a newcomer',
    enters: { clid: 9, cfid: 0, ctid: 1, reasonid: UserAction },
    heard: ['user.joined.connect'],
  },
  { who: 'who comes from elsewhere', enters: { clid: 9, cfid: 2, ctid: 1, reasonid: UserAction }, heard: [] },
  {
    who: 'who was kicked to us',
    enters: { clid: 9, cfid: 2, ctid: 1, reasonid: ChannelKick },
    heard: ['user.joined.kicked'],
  },
  { who: 'a newcomer elsewhere', enters: { clid: 9, cfid: 0, ctid: 2, reasonid: UserAction }, heard: [] },
  {
    who: 'a query client',
    enters: { clid: 9, client_type: 1, cfid: 0, ctid: 1, reasonid: UserAction },
    heard: [],
  },
  {
    who: 'who leaves the server',
    leaves: { clid: BOB, cfid: 1, reasonid: ServerLeft },
    heard: ['user.left.disconnect'],
  },
  { who: 'who is lost', leaves: { clid: BOB, reasonid: Timeout }, heard: ['user.left.timeout'] },
  {
    who: 'who is kicked',
    leaves: { clid: BOB, cfid: 1, reasonid: ServerKick },
    heard: ['user.left.kicked.server'],
  },
  { who: 'who only leaves the view', leaves: { clid: BOB, cfid: 1, reasonid: UserAction }, heard: [] },
  { who: 'who leaves elsewhere', leaves: { clid: EVE, cfid: 2, reasonid: ServerLeft }, heard: [] },
  {
    who: 'whom we ban elsewhere',
    leaves: { clid: EVE, cfid: 2, reasonid: Ban, invokerid: OWN },
    heard: ['user.banned'],
  },
  {
    who: 'whom we ban here',
    leaves: { clid: BOB, cfid: 1, reasonid: Ban, invokerid: OWN },
    heard: ['user.banned', 'user.left.banned'],
  },
])('the cue of $who: $heard', ({ enters, leaves, heard }) => {
  const session = openSession()
  if (enters) session.service.playClientEnterSounds(row(enters), false)
  if (enters) session.service.playClientEnterSounds(row(enters), true)
  if (leaves) session.service.playClientLeaveSounds(row(leaves))
  expect(session.heard()).toEqual(heard)
})

test('the own leave is no matter of sounds', () => {
  const { service, heard, handleSelfServerLeave } = openSession()
  const leave = row({ clid: OWN, reasonid: Ban })
  service.playClientLeaveSounds(leave)
  expect(handleSelfServerLeave.mock.calls).toEqual([[leave]])
  expect(heard()).toEqual([])
})

test.each([
  { who: OWN, to: 2, cues: ['channel.joined', 'user.moved.self', 'channel.kicked'] },
  { who: EVE, to: 1, cues: ['user.joined', 'user.joined.moved', 'user.joined.kicked'] },
  { who: BOB, to: 2, cues: ['user.left', 'user.left.moved', 'user.left.kicked.channel'] },
  { who: EVE, to: 3, cues: [] },
  { who: QUERY, to: 1, cues: [] },
])(
  'client $who moves to channel $to by choice, by others, by a kick, by a ban: $cues',
  ({ who, to, cues }) => {
    const { move, heard } = openSession()
    for (const reason of [UserAction, Moved, ChannelKick, Ban]) move(who, to, reason)
    expect(heard()).toEqual(cues)
  },
)

test('after an own switch the people of both channels stay silent for a while', () => {
  const { service, move, heard } = openSession()
  const hearTheRest = () => {
    service.playClientEnterSounds(row({ clid: 9, cfid: 0, ctid: 1, reasonid: UserAction }), false)
    service.playClientLeaveSounds(row({ clid: BOB, cfid: 1, reasonid: ServerLeft }))
    service.playChannelEditedSound(row({ cid: 1, invokerid: BOB, channel_name: 'New' }))
  }
  move(OWN, 1)
  vi.advanceTimersByTime(1_499)
  hearTheRest()
  expect(heard()).toEqual(['channel.joined'])
  vi.advanceTimersByTime(1)
  hearTheRest()
  expect(heard().slice(1)).toEqual(['user.joined.connect', 'user.left.disconnect', 'channel.edited'])
})

test('many who are moved at once make one sound, after the last of them', () => {
  const { service, move, heard, subjects } = openSession()
  const moveAll = (moves: [id: number, to: number, reason: number][]) => {
    service.beginBulkClientMoveSound()
    for (const [id, to, reason] of moves) move(id, to, reason)
    service.scheduleBulkMoveSoundFlush()
  }
  moveAll([
    [EVE, 1, Moved],
    [BOB, 2, UserAction],
  ])
  vi.advanceTimersByTime(1_000)
  move(OWN, 2, Moved)
  vi.advanceTimersByTime(1_549)
  expect(heard()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(heard()).toEqual(['user.moved.self'])

  moveAll([[BOB, 2, ChannelKick]])
  vi.advanceTimersByTime(2_000)
  moveAll([[EVE, 3, Moved]])
  vi.advanceTimersByTime(2_000)
  moveAll([[BOB, 2, UserAction]])
  vi.advanceTimersByTime(2_000)
  expect(heard().slice(1)).toEqual(['user.left'])
  moveAll([[BOB, 2, UserAction]])
  for (const subject of subjects) subject.reset?.()
  expect(vi.getTimerCount()).toBe(0)
})

test('edits and groups are heard by those whom they concern', () => {
  const { service, heard } = openSession()
  for (const invokerid of [OWN, BOB]) {
    service.playChannelCreatedSound(row({ cid: 5, invokerid }))
    service.playServerEditedSound(row({ invokerid }))
    service.playChannelEditedSound(row({ cid: 1, invokerid, total_clients: 3 }))
    service.playChannelEditedSound(row({ cid: 1, invokerid, channel_topic: 'New' }))
    service.playServerGroupSound(row({ clid: invokerid }), 'assigned')
    service.playChannelGroupChangedSound(row({ clid: invokerid }))
  }
  expect(heard()).toEqual([
    ...['channel.created', 'server.edited.self', 'group.server.assigned.self', 'group.channel.changed.self'],
    ...['server.edited', 'channel.edited'],
  ])
})

test('only what was asked for is heard before the session is complete, and one end of a connection once', () => {
  const { service, model, heard } = openSession()
  service.allowProtocolSounds(false)
  service.emitSound('user.joined')
  service.emitSound('channel.edited.self', { force: true })
  service.allowProtocolSounds(true)
  model.state = 'reconnecting'
  service.emitSound('user.joined')
  service.emitDisconnectSound('server.kicked')
  vi.advanceTimersByTime(899)
  service.emitGenericDisconnectSoundIfNeeded()
  expect(heard()).toEqual(['channel.edited.self', 'server.kicked'])
  vi.advanceTimersByTime(1)
  service.emitGenericDisconnectSoundIfNeeded()
  expect(heard().at(-1)).toBe('connection.disconnected')
})
