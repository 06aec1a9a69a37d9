import { soon } from '@brondal/shared/testing/soon.ts'
import type { ScreenBroadcast, VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Session } from '../../session/session.ts'
import { joinChannel } from '../channels/join.ts'
import { openServerOperations, openTestServer, refusal } from '../testing.ts'
import { clampVideoBitrate, ensureVideoBitrateLimit, videoPermissions } from './bitrate-limit.ts'
import { captureBroadcastVideo, listVideoBroadcasts } from './broadcasts.ts'
import { startVideoBroadcast, stopVideoBroadcast } from './own-broadcasts.ts'
import { joinVideoBroadcast, sendRtcDescription } from './rtc.ts'
import { channelVideo } from './subject.ts'
import { OFFER, SSRCS } from './testing.ts'

beforeEach(() => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const share = (session: Session, mode: VideoBroadcastMode, wanted: Partial<ScreenBroadcast> = {}) =>
  startVideoBroadcast(session, mode, {
    ...{ ssrc: SSRCS[mode], maxBitrate: 4_000_000, keyframeInterval: 0, audioSsrc: 0 },
    ...wanted,
  })

test('whoever changes the channel takes their pictures along', async () => {
  const server = await openTestServer()
  const [garden] = server.scene.addChannels([{ name: 'Garden' }])
  const ada = await server.enter('Ada')
  const bob = await server.enter('Bob')
  const seenByBob = () =>
    listVideoBroadcasts(bob.session)
      .map(({ nickname, type }) => `${nickname} ${type}`)
      .sort()
  const viewers = () => ada.sent('connection.ownStreamViewersChanged').at(-1)?.viewers
  const adaAsBobSeesHer = () => bob.session.model.clientVisualState.get(ada.service.ownClientId())

  for (const { session } of [ada, bob]) await sendRtcDescription(session, { mode: 'offer', sdp: OFFER })
  await share(ada.session, 'camera')
  await share(ada.session, 'screen')
  await soon(() => expect(seenByBob()).toEqual(['Ada 0', 'Ada 1']))
  expect(adaAsBobSeesHer()).toMatchObject({ cameraLive: true, screenLive: true })
  const [seen] = listVideoBroadcasts(bob.session)
  await joinVideoBroadcast(bob.session, seen!)
  await soon(() => expect(viewers()).toMatchObject([{ nickname: 'Bob' }]))

  await joinChannel(ada.session, `ch-${garden}`)
  await soon(() => expect([seenByBob(), viewers()]).toEqual([[], []]))
  expect(adaAsBobSeesHer()).toMatchObject({ cameraLive: false, screenLive: false })
  await expect(joinVideoBroadcast(bob.session, seen!)).rejects.toThrow('video-broadcast-gone')
  await joinChannel(bob.session, `ch-${garden}`)
  await soon(() => expect(seenByBob()).toEqual(['Ada 0', 'Ada 1']))
  await server.close()
})

test.each([
  { isGone: false, isSamePlace: true },
  { isGone: true, isSamePlace: false },
])('after a lost line, pictures go on in the same channel alone: $isSamePlace', async (row) => {
  const server = await openTestServer()
  const [garden] = server.scene.addChannels([{ name: 'Garden' }])
  const [bob, ada] = [await server.enter('Bob'), await server.enter('Ada')]
  await joinChannel(ada.session, `ch-${garden}`)
  ada.session.model.client!.giveUp(new Error('connection lost'))
  ada.broadcasts.length = 0
  await soon(() => expect(bob.names()).not.toContain('Ada'))
  if (row.isGone) await bob.session.model.client!.execCommand('channeldelete', { cid: garden, force: 1 })
  await ada.service.handleSystemResume()
  const { isSamePlace } = row
  await soon(() => expect(ada.sent('media.broadcasterReturned')[0]).toEqual({ isSamePlace }))
  await server.close()
})

test('whoever loses the right to share hears of it, and nobody keeps their picture', async () => {
  const server = await openTestServer()
  const ada = await server.enter('Ada')
  const guests = [await server.enter('Bob'), await server.enter('Cara')]
  for (const { session } of [ada, ...guests]) {
    await sendRtcDescription(session, { mode: 'offer', sdp: OFFER })
    await share(session, 'camera')
  }
  const seen = () => listVideoBroadcasts(ada.session).map(({ nickname }) => nickname)
  await soon(() => expect(seen()).toEqual(['Ada', 'Bob', 'Cara']))

  await ada.session.model.client!.execCommand('servergroupaddperm', {
    sgid: 3,
    permsid: 'b_video_camera',
    permvalue: 0,
    permnegated: 0,
    permskip: 0,
  })
  await soon(() => expect(seen()).toEqual(['Ada']))
  const lost = [{ mode: 'camera', reason: 'permission' }]
  for (const guest of guests)
    await soon(() => expect(guest.sent('media.ownBroadcastEnded')).toMatchObject(lost))
  await server.close()
})

test.each([
  { wanted: 4_000_000, limit: null, allowed: 2_500_000 },
  { wanted: 0, limit: null, allowed: 2_500_000 },
  { wanted: 0, limit: 1_200, allowed: 1_200_000 },
  { wanted: 900_000, limit: 1_200, allowed: 900_000 },
  { wanted: 900_000, limit: 0, allowed: 0 },
  { wanted: 0, limit: -1, allowed: 0 },
  { wanted: 9_000_000, limit: -1, allowed: 9_000_000 },
])('with a limit of $limit kbit/s, $wanted bit/s become $allowed', ({ wanted, limit, allowed }) => {
  expect(clampVideoBitrate(wanted, limit)).toBe(allowed)
})

const forbidden = () => refusal(2568, 'insufficient client permissions')
const bitratesIn = (lines: string[]) =>
  lines.map((line) => Number(/broadcast_bitrate_max=(\d+)/.exec(line)?.[1]))

test.each<{ when: string; maxBitrate: number; meanwhile?: (session: Session) => void; tried: number[] }>([
  { when: 'at a usual rate', maxBitrate: 2_500_000, tried: [2_500_000, 1_500_000] },
  { when: 'at a rate that shows hardly anything', maxBitrate: 150_000, tried: [150_000] },
  {
    when: 'and tells its limit meanwhile',
    maxBitrate: 2_500_000,
    meanwhile: ({ model }) => model.neededPermissionsByName.set('i_video_max_kbps', 1_000),
    tried: [2_500_000, 1_000_000],
  },
  {
    when: 'while people stop',
    maxBitrate: 2_500_000,
    meanwhile: (session) => void stopVideoBroadcast(session, 'screen'),
    tried: [2_500_000, Number.NaN],
  },
])('a server refuses a picture $when', async ({ maxBitrate, meanwhile, tried }) => {
  let isFirst = true
  const { session, lines } = openServerOperations(() => {
    if (isFirst) queueMicrotask(() => meanwhile?.(session))
    isFirst = false
    return Promise.reject(forbidden())
  })
  await expect(share(session, 'screen', { maxBitrate })).rejects.toThrow(
    /^Bildschirm-Stream abgelehnt.*\(Limit /,
  )
  expect(bitratesIn(lines)).toEqual(tried)
})

test('nothing stays shared that the server takes only after people have stopped', async () => {
  const taken = Promise.withResolvers<never[]>()
  const { session, lines } = openServerOperations((line) => (line.includes('ssrc=0') ? [] : taken.promise))
  const sharing = share(session, 'screen')
  await stopVideoBroadcast(session, 'screen')
  taken.resolve([])
  await sharing
  expect(lines.at(-1)).toContain('ssrc=0')
  expect(lines).toHaveLength(3)
})

test('a channel that forbids the screen leaves the camera on, and has a limit of its own', async () => {
  vi.useFakeTimers()
  let limit = '3000'
  let isAllowed = true
  const { session, lines, sent } = openServerOperations((line) => {
    if (line.startsWith('permget')) return [{ permsid: 'i_video_max_kbps', permvalue: limit }]
    return isAllowed || !line.startsWith('broadcastvideo type=1') ? [] : forbidden()
  })
  await ensureVideoBitrateLimit(session)
  await share(session, 'screen', { audioSsrc: 13 })
  await share(session, 'camera', { audioSsrc: 13 })
  expect(lines.slice(-2)).toEqual([
    'broadcastvideo type=1 ssrc=12 audio_ssrc=13 broadcast_bitrate_max=3000000 broadcast_keyframe_interval=0',
    'broadcastvideo type=0 ssrc=11 broadcast_bitrate_max=3000000 broadcast_keyframe_interval=0',
  ])

  lines.length = 0
  limit = '1000'
  isAllowed = false
  channelVideo.commands.notifyclientmoved(session, { clid: '1', cfid: '1', ctid: '2' })
  await vi.advanceTimersByTimeAsync(200)
  expect(bitratesIn(lines).filter(Boolean)).toEqual([1_000_000, 600_000, 1_000_000])
  expect(sent('media.ownBroadcastEnded')).toMatchObject([{ mode: 'screen', reason: 'permission' }])
  expect(videoPermissions(session)).toEqual({ screen: true, camera: true, maxKbps: 1000 })
})

test('the list of the pictures is taken as a whole, however its rows arrive', async () => {
  vi.useFakeTimers()
  const { session, lines, sent } = openServerOperations()
  const hear = (row: Record<string, string>) => captureBroadcastVideo(session, row)
  const lists = () =>
    sent('media.broadcastsChanged').map((list) => list.map(({ broadcastId }) => broadcastId))
  hear({ sclid: '5', bt: '0', bid: '50' })
  await vi.advanceTimersByTimeAsync(30)
  hear({ sclid: '5', bt: '1', streamid: '51' })
  hear({})
  await vi.advanceTimersByTimeAsync(39)
  expect(lists()).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(lists()).toEqual([[50, 51]])

  // It may belong to the list before, or say that there is nothing left.
  hear({})
  await vi.advanceTimersByTimeAsync(100)
  hear({})
  await vi.advanceTimersByTimeAsync(400)
  expect([lists().length, lines]).toEqual([1, ['requeststreaminfo']])
  hear({})
  await vi.advanceTimersByTimeAsync(80)
  expect(lists()).toEqual([[50, 51], []])
})

test('whoever gets the client id of somebody else neither shares nor watches', () => {
  vi.useFakeTimers()
  const { session, sent, hear, addClients } = openServerOperations()
  const { commands } = channelVideo
  addClients({ clid: '5', client_nickname: 'Bob', client_unique_identifier: 'bob=' })
  commands.notifyrtcstreamassignment(session, { sclid: '1', streamid: '10' })
  commands.notifybroadcastvideo(session, { sclid: '5', bt: '0', bid: '50' })
  commands.notifybroadcastvideo(session, { sclid: '1', bt: '0', bid: '10' })
  vi.advanceTimersByTime(40)
  commands.notifystreamjoined(session, { streamid: '10', clid: '5' })
  const viewers = () => sent('connection.ownStreamViewersChanged').at(-1)?.viewers
  expect(viewers()).toEqual([{ clientId: 5, nickname: 'Client 5' }])

  // One more list is on its way, from before.
  commands.notifybroadcastvideo(session, { sclid: '5', bt: '0', bid: '50' })
  hear('notifyclientleftview', { clid: '5' })
  vi.advanceTimersByTime(40)
  expect([viewers(), listVideoBroadcasts(session)]).toEqual([[], []])
})

test('whoever comes back after a lost line is known by their new number', () => {
  const { sent, hear, addClients } = openServerOperations()
  const enter = (clid: string) => addClients({ clid, client_unique_identifier: 'bob=' })
  const leave = (clid: string, reasonid: string) => hear('notifyclientleftview', { clid, reasonid })
  enter('5')
  leave('5', '3')
  enter('9')
  // They go out of view, into a channel that nobody sees from here.
  leave('9', '1')
  enter('9')
  leave('9', '8')
  enter('10')
  expect(sent('connection.clientReturned')).toEqual([{ clientId: 9, uniqueId: 'bob=', formerId: 5 }])
  expect(sent('connection.clientLeft')).toEqual([{ clientId: 9, uniqueId: 'bob=' }])
})
