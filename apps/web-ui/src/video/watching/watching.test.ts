// @vitest-environment jsdom

import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { codedError, VIDEO_BROADCAST_GONE_ERROR } from '@brondal/shared/errors/error-codes.ts'
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import type { VideoBroadcastEntry } from '@brondal/shared/video/records.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setContactStatus, upsertContact } from '../../contacts/contacts.ts'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { resetStore } from '../../testing/store.ts'
import { client } from '../../testing/two-servers.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { connectFakePeers, describeSections, FakePeerConnection } from '../rtc/testing.ts'
import { groupBroadcasts } from './broadcasts.ts'
import { followBroadcasts } from './follow.ts'
import { useWatching } from './state.ts'
import { stopClient, watchClient } from './watch.ts'

const SSRCS = Array.from({ length: 16 }, (_, mid) => ({
  kind: mid < 8 ? 'audio' : 'video',
  ssrc: 1000 + mid,
}))
const FIRST_PICTURE = 8
const ADA = 5
const camera: VideoBroadcastEntry = { clientId: ADA, broadcastId: 1, type: 0, nickname: 'Ada' }
const screen: VideoBroadcastEntry = { clientId: ADA, broadcastId: 2, type: 1, nickname: 'Ada' }
const [ada] = groupBroadcasts([camera, screen])
const tree: TreeNode[] = [client(1, 'Bert', ['self']), client(ADA, 'Ada')]

let bridge: ReturnType<typeof connectBridge>
/** What was asked for a broadcast, on which tab. */
let asked: string[]
let hasPictures: boolean
let stopFollowing: () => void
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  connectFakePeers()
  asked = []
  hasPictures = true
  resetStore({ activeConnectionId: 'one', connectionState: 'connected', tree })
  useWatching.setState(useWatching.getInitialState(), true)
  bridge = connectBridge((name, payload, connectionId) => {
    const { mode, type, broadcastId } = Object(payload)
    if (mode === 'offer') {
      const description = { connectionId: connectionId!, mode: 'answer', sdp: describeSections(SSRCS) }
      bridge.emit('media.rtcDescriptionReceived', description)
    }
    if (!broadcastId) return
    asked.push(`${name.replace('media.', '')} ${broadcastId} on ${connectionId}`)
    if (name === 'media.joinBroadcast' && hasPictures) showPicture(connectionId!, broadcastId, type)
  })
  stopFollowing = followBroadcasts()
})
afterEach(() => {
  stopFollowing()
  localStorage.clear()
  useInfoVideoDock.setState({ slot: null })
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/** The server assigns a section to it, and the picture arrives. */
function showPicture(connectionId: string, broadcastId: number, type: number) {
  const mid = FIRST_PICTURE + broadcastId
  FakePeerConnection.all.at(-1)!.receive(mid)
  const assignment = { streamid: String(1000 + mid), sclid: String(ADA), media: String(type + 2) }
  bridge.emit('media.rtcStreamAssigned', { connectionId, ...assignment })
}

const share = (...videoBroadcasts: VideoBroadcastEntry[]) => useClientStore.setState({ videoBroadcasts })
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const watched = () => useWatching.getState().watched.map(({ key, stream }) => `${key}${stream ? '' : ' …'}`)

test('the screen comes first, and a second click asks for nothing twice', async () => {
  share(camera, screen)
  await Promise.all([watchClient(ada!), watchClient(ada!)])
  expect(watched()).toEqual(['5:1:2', '5:0:1'])
  expect(asked).toEqual(['joinBroadcast 2 on one', 'joinBroadcast 1 on one'])
  expect(rtcSession.remoteWatchCount).toBe(2)
})

test('a picture that does not come is given up, with a word about it', async () => {
  hasPictures = false
  share(camera)
  const watching = watchClient(groupBroadcasts([camera])[0]!)
  await pass(14_999)
  expect(watched()).toEqual(['5:0:1 …'])
  await pass(1)
  await watching
  expect(watched()).toEqual([])
  expect(asked).toEqual(['joinBroadcast 1 on one', 'leaveBroadcast 1 on one'])
  expect(useWatching.getState().error).toContain('Kein Videostream empfangen')
  expect(rtcSession.getPeer()).toBeNull()
  useClientStore.setState({ activeConnectionId: 'two' })
  expect(useWatching.getState().error).toBe('')
})

test('nobody watches here while they share on another server', async () => {
  rtcSession.bindMediaConnection('two')
  rtcSession.localTrackCount = 1
  await watchClient(ada!)
  expect(asked).toEqual([])
  expect(useWatching.getState().error).toContain('Beende zuerst deine Übertragung')

  rtcSession.forceReset()
  share(camera)
  useInfoVideoDock.setState({ slot: document.body })
  await pass()
  expect([watched(), useWatching.getState().error]).toEqual([['5:0:1'], ''])
})

test('whoever shares anew within a second stays in view, whoever has ended goes', async () => {
  share(screen)
  await watchClient(groupBroadcasts([screen])[0]!)
  share()
  await pass(1100)
  share(screen)
  await pass(5000)
  expect(watched()).toEqual(['5:1:2'])
  share()
  await pass(1200)
  expect(watched()).toEqual([])
  // They are in one channel again.
  share(screen)
  await pass()
  expect(watched()).toEqual(['5:1:2'])
})

test('whoever was in another channel for a moment goes on watching', async () => {
  share(camera)
  await watchClient(groupBroadcasts([camera])[0]!)
  asked = []
  share()
  await pass(300)
  share(camera)
  expect(asked).toEqual(['joinBroadcast 1 on one'])
})

test('a camera that is off goes out of view, also while somebody else comes and goes all the time', async () => {
  const eves = { ...screen, clientId: 7, broadcastId: 3 }
  share(camera)
  await watchClient(groupBroadcasts([camera])[0]!)
  for (const others of [[], [eves], [], [eves]]) {
    share(...others)
    await pass(300)
  }
  expect(watched()).toEqual([])
})

test('nobody is seen under the name of somebody whose camera is off', async () => {
  share(camera)
  await watchClient(groupBroadcasts([camera])[0]!)
  // Eve gets the place that Ada has left.
  const place = { streamid: String(1000 + FIRST_PICTURE + camera.broadcastId), sclid: '7', media: '2' }
  bridge.emit('media.rtcStreamAssigned', { connectionId: 'one', ...place })
  expect(watched()).toEqual(['5:0:1 …'])
})

test('whoever shares on after a lost line is watched again, and nobody who begins anew much later', async () => {
  share(camera, screen)
  await watchClient(ada!)
  const comeBack = (formerId: number, clientId: number) => {
    useClientStore.setState({ tree: [client(1, 'Bert', ['self']), client(clientId, 'Ada')] })
    bridge.emit('connection.clientReturned', {
      ...{ connectionId: 'one', clientId, formerId },
      uniqueId: 'uid-Ada',
    })
  }
  comeBack(ADA, 7)
  share({ ...screen, clientId: 7, broadcastId: 4 })
  await pass()
  expect(watched()).toEqual(['7:1:4 …'])
  share()
  await pass(1200)
  comeBack(7, 8)
  await pass(300_000)
  share({ ...screen, clientId: 8, broadcastId: 5 })
  await pass()
  expect(watched()).toEqual([])
})

test('what was watched on a server ends there when people go to the next one, and is back with them', async () => {
  share(camera, screen)
  await watchClient(ada!)
  asked = []
  useClientStore.setState({ activeConnectionId: 'two' })
  expect(asked).toEqual(['leaveBroadcast 2 on one', 'leaveBroadcast 1 on one'])
  expect([rtcSession.getPeer(), rtcSession.getMediaConnectionId()]).toEqual([null, null])
  await pass()
  expect(watched()).toEqual([])
  useClientStore.setState({ activeConnectionId: 'one' })
  await pass()
  expect(watched()).toEqual(['5:1:2', '5:0:1'])

  // In the same tab, the next server may share something by the same name.
  useClientStore.setState({ connectionState: 'connecting' })
  useClientStore.setState({ connectionState: 'connected', serverInfo: { uniqueId: 'next' } as ServerInfo })
  await pass()
  expect(watched()).toEqual([])
})

test('whatever people have closed or silenced stays so on its server, and there alone', async () => {
  const isSilent = () => useWatching.getState().audioMuted['uid-Ada'] ?? false
  useInfoVideoDock.setState({ slot: document.body })
  share(camera, screen)
  await watchClient(ada!)
  useWatching.setState({ audioMuted: { 'uid-Ada': true } })
  stopClient(groupBroadcasts([camera])[0]!)
  share()
  await pass(1200)
  share(camera, screen)
  await pass()
  expect([watched(), isSilent()]).toEqual([['5:1:2'], true])

  useClientStore.setState({ activeConnectionId: 'two' })
  await pass()
  expect([watched(), isSilent()]).toEqual([['5:0:1'], false])
  useClientStore.setState({ activeConnectionId: 'one' })
  await pass()
  expect([watched(), isSilent()]).toEqual([['5:1:2'], true])
})

test('cameras appear by themselves where there is a place for them, until people close them', async () => {
  const own: VideoBroadcastEntry = { clientId: 1, broadcastId: 3, type: 0 }
  share(own, camera, screen)
  await pass()
  expect(watched()).toEqual([])
  useInfoVideoDock.setState({ slot: document.body })
  await pass()
  expect(watched()).toEqual(['5:0:1'])

  stopClient(ada!)
  share(own, camera)
  await pass()
  expect(watched()).toEqual([])
  // It was off for a while.
  share({ ...camera, broadcastId: 4 })
  await pass()
  expect(watched()).toEqual([])
  await watchClient(groupBroadcasts([{ ...camera, broadcastId: 4 }])[0]!)
  share()
  await pass(1200)
  share({ ...camera, broadcastId: 6 })
  await pass()
  expect(watched()).toEqual(['5:0:6'])

  useClientStore.setState({ connectionState: 'reconnecting' })
  expect(watched()).toEqual([])
  useClientStore.setState({ connectionState: 'connected' })
  await pass()
  expect(watched()).toEqual(['5:0:6'])
})

test('whoever gets the number of somebody else does not inherit what people have closed', async () => {
  useInfoVideoDock.setState({ slot: document.body })
  share(camera)
  await pass()
  stopClient(ada!)
  useClientStore.setState({ tree: [client(1, 'Bert', ['self'])] })
  share({ ...camera, clientId: 7, broadcastId: 4 }, { ...camera, broadcastId: 6 })
  await pass()
  expect(watched()).toEqual([])
  // Pictures may be known before the people.
  useClientStore.setState({ tree: [client(1, 'Bert', ['self']), client(ADA, 'Eve'), client(7, 'Ada')] })
  await pass()
  expect(watched()).toEqual(['5:0:6'])
})

test('whoever is blocked goes out of view, and comes back only when people want it', async () => {
  useInfoVideoDock.setState({ slot: document.body })
  share(camera, screen)
  await watchClient(ada!)
  setContactStatus('uid-Ada', 'blocked')
  expect(watched()).toEqual([])
  expect(asked.slice(-2)).toEqual(['leaveBroadcast 1 on one', 'leaveBroadcast 2 on one'])
  const again = { ...camera, broadcastId: 4 }
  share(again)
  await pass()
  expect(watched()).toEqual([])

  await watchClient(groupBroadcasts([again])[0]!)
  upsertContact('uid-Ada', { lastSeenAt: 1 })
  expect(watched()).toEqual(['5:0:4'])
  useClientStore.setState({ activeConnectionId: 'two' })
  useClientStore.setState({ activeConnectionId: 'one' })
  await pass()
  expect(watched()).toEqual([])
})

test.each([
  { others: 7, afterMs: 0 },
  { others: 8, afterMs: 30_000 },
])(
  'beside $others cameras that send nothing, the next is asked for after $afterMs ms',
  async ({ others, afterMs }) => {
    const silent = Array.from({ length: others }, (_, at) => ({ ...camera, clientId: 7 + at }))
    useClientStore.setState({
      tree: [...tree, ...silent.map(({ clientId }) => client(clientId, `Eve ${clientId}`))],
    })
    useInfoVideoDock.setState({ slot: document.body })
    hasPictures = false
    share(...silent, camera)
    expect(watched().includes('5:0:1 …')).toBe(afterMs === 0)
    await pass(afterMs)
    expect(watched()).toContain('5:0:1 …')
  },
)

test('a camera gets the place of another one that has just ended', () => {
  const others = Array.from({ length: 8 }, (_, at) => ({ ...camera, clientId: 7 + at }))
  useClientStore.setState({
    tree: [...tree, ...others.map(({ clientId }) => client(clientId, `Cara ${clientId}`))],
  })
  useInfoVideoDock.setState({ slot: document.body })
  share(...others)
  share(...others.slice(1), camera)
  expect(watched()).toContain('5:0:1 …')
})

test('what people have chosen comes back before the cameras that open by themselves', async () => {
  const eves = { ...camera, clientId: 7, broadcastId: 3 }
  useClientStore.setState({ tree: [...tree, client(7, 'Eve')] })
  share(camera, screen)
  await watchClient(groupBroadcasts([camera])[0]!)
  await watchClient(groupBroadcasts([screen])[0]!)
  useClientStore.setState({ activeConnectionId: 'two', videoBroadcasts: [] })
  useInfoVideoDock.setState({ slot: document.body })
  useClientStore.setState({ activeConnectionId: 'one', videoBroadcasts: [eves, camera, screen] })
  await pass()
  expect(watched()).toEqual(['5:0:1', '5:1:2', '7:0:3 …'])
})

test('a chosen screen is back, however often somebody elsewhere switches their camera on and off', async () => {
  useClientStore.setState({ tree: [...tree, client(7, 'Eve')] })
  useInfoVideoDock.setState({ slot: document.body })
  share(screen)
  await watchClient(groupBroadcasts([screen])[0]!)
  share()
  await pass(1200)
  hasPictures = false
  for (let count = 1; count <= 100; count++) {
    share({ ...camera, clientId: 7, broadcastId: 2 + count })
    share()
    await pass(1200)
  }
  share(screen)
  expect(watched()).toEqual(['5:1:2 …'])
})

test('a camera that does not come is tried again by itself, after a longer rest each time', async () => {
  hasPictures = false
  share(camera)
  useInfoVideoDock.setState({ slot: document.body })
  for (const restMs of [30_000, 60_000]) {
    await pass(15_000)
    expect(watched()).toEqual([])
    await pass(restMs - 1)
    expect(watched()).toEqual([])
    await pass(1)
    expect(watched()).toEqual(['5:0:1 …'])
  }
  await pass(15_000)
  hasPictures = true
  await pass(120_000)
  expect(watched()).toEqual(['5:0:1'])
})

test('after a lost connection the pictures come back by themselves, but not again and again', async () => {
  share(camera, screen)
  await watchClient(ada!)
  asked = []
  const lose = () => FakePeerConnection.all.at(-1)!.become('failed')
  lose()
  expect(watched()).toEqual(['5:1:2 …', '5:0:1 …'])
  await pass()
  expect(watched()).toEqual(['5:1:2', '5:0:1'])
  expect(asked).toEqual(['joinBroadcast 2 on one', 'joinBroadcast 1 on one'])
  expect(rtcSession.remoteWatchCount).toBe(2)

  await pass(20_000)
  lose()
  expect(watched()).toEqual([])
  expect(useWatching.getState().error).not.toBe('')
})

test('what has ended while the connection was lost goes without a word', async () => {
  share(screen)
  await watchClient(groupBroadcasts([screen])[0]!)
  const answer = bridge.invoke.getMockImplementation()!
  bridge.invoke.mockImplementation(async (name, ...asked) => {
    if (name === 'media.joinBroadcast') throw codedError(VIDEO_BROADCAST_GONE_ERROR)
    return answer(name, ...asked)
  })
  FakePeerConnection.all.at(-1)!.become('failed')
  // Losses that follow each other are handled one by one, and the last one may have been a moment ago.
  await pass(60_000)
  expect([watched(), useWatching.getState().error]).toEqual([[], ''])
})
