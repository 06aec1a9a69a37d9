/*
 * Feeds server rows into a test session and compares the sound keys that it broadcasts, in order.
 * Each test opens its own session with the same four clients, then enters, moves, edits or
 * disconnects. Fake timers drive the clock, because the quiet time, the bulk wait and the gap
 * between disconnect sounds all depend on elapsed time. The checks sit one millisecond before and
 * exactly at each limit, so changing one of those durations in the code means changing the numbers
 * here too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { ViewReasonId } from '../../protocol/values.ts'
import { clearRemoteState } from '../leaving/reset.ts'
import { createTestClient, createTestSession } from '../testing.ts'
import {
  allowProtocolSounds,
  emitDisconnectSound,
  emitGenericDisconnectSoundIfNeeded,
  emitSound,
} from './emit.ts'

const { UserAction, Moved, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId
const [OWN, BOB, EVE, QUERY] = [1, 2, 3, 4]

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

type Values = Record<string, number | string>

/** We and Bob are in channel 1, Eve and a query client in channel 2. */
function openSession() {
  // The clients enter before the state is connected and sounds are allowed, so setting up leaves
  // nothing in heard().
  const session = createTestSession()
  const hear = (command: string, values: Values) => {
    // Rows from the server carry text, so numbers in the tables are turned into strings first.
    const row = Object.entries(values).map(([key, value]) => [key, String(value)])
    session.hear(command, Object.fromEntries(row) as NotifyRow)
  }
  for (const clid of [OWN, BOB]) hear('notifycliententerview', { clid, ctid: 1 })
  hear('notifycliententerview', { clid: EVE, ctid: 2 })
  hear('notifycliententerview', { clid: QUERY, ctid: 2, client_type: 1 })
  Object.assign(session.model, { client: createTestClient(), state: 'connected', ownChannelId: 1n })
  allowProtocolSounds(session)

  const move = (clid: number, ctid: number, reasonid: number = UserAction) =>
    hear('notifyclientmoved', { clid, ctid, reasonid })
  // Lists all cues since the session was opened, which is why later checks cut off the first one
  // with slice(1).
  const heard = () => session.sent('connection.soundTriggered').map(({ key }) => key)
  return { session, hear, move, heard }
}

// Each case starts from the channels of openSession. The lost client has no cfid in its row, so
// its cue depends on Bob's channel in clientMap. The two bans differ only in the channel:
// elsewhere only our own action is heard, here the leave cue comes second.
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
  { who: 'ourselves', leaves: { clid: OWN, cfid: 1, reasonid: ChannelKick }, heard: [] },
])('the cue of $who: $heard', ({ enters, leaves, heard }) => {
  const session = openSession()
  if (enters) session.hear('notifycliententerview', enters)
  // Servers show people again who never left.
  if (enters) session.hear('notifycliententerview', enters)
  if (leaves) session.hear('notifyclientleftview', leaves)
  // The whole list is compared, so a second cue for the repeated enter row would fail the case.
  expect(session.heard()).toEqual(heard)
})

// The cues stand in the order of the reasons tried: UserAction, Moved, ChannelKick. Ban comes last
// and has no move cue, so four moves give at most three sounds. Eve's move to channel 3 touches
// our channel at neither end.
test.each([
  { who: OWN, to: 2, cues: ['channel.joined', 'user.moved.self', 'channel.kicked'] },
  { who: EVE, to: 1, cues: ['user.joined', 'user.joined.moved', 'user.joined.kicked'] },
  { who: BOB, to: 2, cues: ['user.left', 'user.left.moved', 'user.left.kicked.channel'] },
  { who: EVE, to: 3, cues: [] },
  { who: QUERY, to: 1, cues: [] },
])(
  'client $who moves to channel $to by choice, by others, by a kick, by a ban: $cues',
  ({ who, to, cues }) => {
    // Every reason gets a fresh session, because a move changes the channel that the next one
    // would start from, and an own move also starts the quiet time.
    const heard = [UserAction, Moved, ChannelKick, Ban].flatMap((reason) => {
      const session = openSession()
      session.move(who, to, reason)
      return session.heard()
    })
    expect(heard).toEqual(cues)
  },
)

test('after an own switch the people of both channels stay silent for a while', () => {
  const { hear, move, heard } = openSession()
  // Sends one enter, one leave and one edit, all for channel 2, where we are after the switch.
  // Client 8 enters silently in the first round but is still remembered, so it can be the one who
  // leaves in the second, when Eve is gone.
  const hearTheRest = (newcomer: number, leaver: number) => {
    hear('notifycliententerview', { clid: newcomer, cfid: 0, ctid: 2, reasonid: UserAction })
    hear('notifyclientleftview', { clid: leaver, cfid: 2, reasonid: ServerLeft })
    hear('notifychanneledited', { cid: 2, invokerid: BOB, channel_name: 'New' })
  }
  move(OWN, 2)
  vi.advanceTimersByTime(1_499)
  hearTheRest(8, EVE)
  expect(heard()).toEqual(['channel.joined'])
  // The quiet time ends at exactly 1,500 ms, since the comparison is a strict less-than.
  vi.advanceTimersByTime(1)
  hearTheRest(9, 8)
  expect(heard().slice(1)).toEqual(['user.joined.connect', 'user.left.disconnect', 'channel.edited'])
})

type Move = [clid: number, to: number, reason: number]

test('many who are moved at once make one sound, after the last of them', () => {
  const { session, move, heard } = openSession()
  const moveAll = (...moves: Move[]) => {
    session.service.beginBulkClientMoveSound()
    for (const each of moves) move(...each)
    session.service.scheduleBulkMoveSoundFlush()
  }
  // One by one, these two would give user.joined.moved and user.left.
  moveAll([EVE, 1, Moved], [BOB, 2, UserAction])
  vi.advanceTimersByTime(1_000)
  // This move comes after the batch was scheduled, yet it still joins and starts the wait anew:
  // silence at 1,549 ms after it, sound at 1,550 ms. The own move wins over the earlier two.
  move(OWN, 2, Moved)
  vi.advanceTimersByTime(1_549)
  expect(heard()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(heard()).toEqual(['user.moved.self'])

  // Eve goes on elsewhere, and is kicked to us. Only then somebody leaves.
  const oneByOne: Move[] = [
    [EVE, 3, Moved],
    [EVE, 2, ChannelKick],
    [BOB, 1, UserAction],
  ]
  // We are in channel 2 by now. Waiting 2,000 ms, longer than the 1,550 ms, lets each batch finish
  // by itself. The kick into our channel would have a cue as a single move but makes no sound in a
  // batch.
  for (const next of oneByOne) {
    moveAll(next)
    vi.advanceTimersByTime(2_000)
  }
  expect(heard().slice(1)).toEqual(['user.left'])
  moveAll([BOB, 2, UserAction])
  // Ending the connection must also drop the pending flush, or a sound could come after the end.
  session.model.connection.abort()
  expect(vi.getTimerCount()).toBe(0)
})

test('edits and groups are heard by those whom they concern', () => {
  const { hear, heard } = openSession()
  // The first round is our own doing, the second Bob's. Our channel edits are silent here, and
  // Bob's count only for the topic, not for total_clients. Group changes are heard when clid is
  // ours.
  for (const invokerid of [OWN, BOB]) {
    hear('notifychannelcreated', { cid: 5, invokerid })
    hear('notifyserveredited', { invokerid })
    hear('notifychanneledited', { cid: 1, invokerid, total_clients: 3 })
    hear('notifychanneledited', { cid: 1, invokerid, channel_topic: 'New' })
    hear('notifyservergroupclientadded', { clid: invokerid })
    hear('notifyclientchannelgroupchanged', { clid: invokerid })
  }
  expect(heard()).toEqual([
    ...['channel.created', 'server.edited.self', 'group.server.assigned.self', 'group.channel.changed.self'],
    ...['server.edited', 'channel.edited'],
  ])
})

test('only what was asked for is heard before the session is complete, and one end of a connection once', () => {
  const { session, heard } = openSession()
  // This takes back the permission that openSession gave, so the plain cue is dropped while the
  // forced one passes.
  clearRemoteState(session)
  emitSound(session, 'user.joined')
  emitSound(session, 'channel.edited.self', { force: true })
  allowProtocolSounds(session)
  // Sounds are allowed again, but the state now holds back the plain cue; the disconnect sound is
  // forced and passes.
  session.model.state = 'reconnecting'
  emitSound(session, 'user.joined')
  emitDisconnectSound(session, 'server.kicked')
  // At 899 ms the generic sound is still covered by the specific one; at 900 ms it plays.
  vi.advanceTimersByTime(899)
  emitGenericDisconnectSoundIfNeeded(session)
  expect(heard()).toEqual(['channel.edited.self', 'server.kicked'])
  vi.advanceTimersByTime(1)
  emitGenericDisconnectSoundIfNeeded(session)
  expect(heard().at(-1)).toBe('connection.disconnected')
})
