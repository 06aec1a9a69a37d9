// @vitest-environment jsdom
import { TransformStream } from 'node:stream/web'
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { codedError } from '@brondal/shared/errors/error-codes.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { ANY_SCREEN } from '@brondal/shared/video/any-source.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../../store/client-store.ts'
import { connectBridge } from '../../testing/bridge.ts'
import { resetStore } from '../../testing/store.ts'
import { useInfoVideoDock } from '../info-video-dock.ts'
import { rtcSession } from '../rtc/rtc-session.ts'
import { runningBroadcasts, useOwnBroadcasts } from './broadcasts.ts'
import { toggleScreenSound } from './screen-sound.ts'
import { share } from './share.ts'
import { stopAll, stopMode } from './stop.ts'

// The connection itself has tests of its own. Here it only holds what others would see.
vi.mock('../rtc/rtc-session.ts', () => ({ rtcSession: {} }))
const sound = vi.hoisted(() => ({ capture: async (): Promise<unknown> => undefined }))
vi.mock('../capture/computer-sound.ts', () => ({ captureSystemLoopbackTrack: () => sound.capture() }))
/** Ends the worker that hides the rooms behind people. */
let breakBackground: () => void
vi.mock('../background/effect.ts', () => ({
  async createBackgroundEffectStream(camera: Track) {
    const { promise: broken, resolve } = Promise.withResolvers<void>()
    breakBackground = resolve
    const blurred = new Track(`${camera.label} blurred`)
    return { broken, stream: { getTracks: () => [blurred], getVideoTracks: () => [blurred] } }
  },
}))

class Track extends EventTarget {
  readyState = 'live'
  contentHint = ''
  label: string
  constructor(label: string) {
    super()
    this.label = label
  }
  getSettings = () => ({ displaySurface: 'monitor' })
  stop() {
    this.readyState = 'ended'
  }
}

const seen: { screen?: Track; camera?: Track; sound?: Track | null } = {}
let failTransport: (failure: { connectionId: string }) => void
/** Captures that wait for the test. */
let captures: { id: string; succeed(label?: string): Track; fail(name: string): void }[]

const limits: RTCRtpSendParameters = { encodings: [{}] } as RTCRtpSendParameters
const sender = { getParameters: () => limits, setParameters: async () => {} } as unknown as RTCRtpSender
const lastCapture = () => soon(() => captures.at(-1) ?? Promise.reject(new Error('Nothing is captured')))

beforeEach(() => {
  captures = []
  vi.spyOn(console, 'warn').mockReturnValue()
  localStorage.clear()
  sound.capture = async () => undefined
  Object.assign(rtcSession, {
    localTrackCount: 0,
    remoteWatchCount: 0,
    bindMediaConnection: vi.fn(),
    getMediaConnectionId: () => null,
    getPeer: () => ({}),
    setVideoTrack: async (slot: 'screen' | 'camera', track: Track) => {
      seen[slot] = track
      return sender
    },
    clearVideoTrack: async (slot: 'screen' | 'camera') => void delete seen[slot],
    setScreenAudioTrack: async (track: Track | null) => {
      seen.sound = track
    },
    clearScreenAudioTrack: async () => void delete seen.sound,
    getLocalVideoSsrc: (slot: string) => (slot === 'screen' ? 20 : 10),
    getLocalScreenAudioSsrc: () => 21,
    negotiate: vi.fn(async () => {}),
    releasePeerIfIdle: vi.fn(),
    forceReset: vi.fn(),
    onTransportFailure: (listener: typeof failTransport) => {
      failTransport = listener
      return () => {}
    },
  })

  function capture(id: string): Promise<unknown> {
    const { promise, resolve, reject } = Promise.withResolvers()
    captures.push({
      id,
      succeed(label = id) {
        const track = new Track(label)
        resolve({ getTracks: () => [track], getVideoTracks: () => [track] })
        return track
      },
      fail: (name) => reject(new DOMException('No', name)),
    })
    return promise
  }
  vi.stubGlobal(
    'CaptureController',
    class {
      setFocusBehavior() {}
    },
  )
  vi.stubGlobal('navigator', {
    mediaDevices: {
      getUserMedia: ({ video }: { video: { deviceId: { exact?: string } } }) =>
        capture(video.deviceId.exact ?? 'any'),
      getDisplayMedia: () => capture(String(preferred)),
    },
  })
  return () => stopAll()
})

let preferred = ''
function connectTabs(answers: Record<string, (payload: never, connectionId?: string) => unknown> = {}) {
  resetStore({ activeConnectionId: 'a', connections: ['a', 'b'].map((id) => tab(id, 'connected')) })
  return connectBridge((name, payload, connectionId) => {
    if (name === 'media.setPreferredSource')
      preferred = (payload as { sourceId: string }).sourceId || preferred
    if (answers[name]) return answers[name](payload as never, connectionId)
    if (name === 'media.getVideoPermissions') return { screen: true, camera: true, maxKbps: 6000 }
    const { maxBitrate, bitrate = maxBitrate } = Object(payload)
    return { ok: true, bitrate }
  })
}
const tab = (id: string, state: ConnectionState) => ({ id, label: id, address: id, state })
const setState = (id: string, state: ConnectionState) =>
  useClientStore.setState(({ connections }) => ({
    connections: connections.map((known) => (known.id === id ? tab(id, state) : known)),
  }))

const camera = { mode: 'camera', deviceId: 'cam', background: { mode: 'off', image: '' } } as const
const screen = (sourceId: string, withSound = false) =>
  ({ mode: 'screen', sourceId, preset: 'smooth', withSound }) as const
const error = () => useOwnBroadcasts.getState().error
const called = (invoke: ReturnType<typeof connectTabs>['invoke'], name: string) =>
  invoke.mock.calls.filter(([called]) => called === name).map(([, payload, tab]) => [payload, tab])

async function shareScreen(sourceId: string, withSound = false) {
  const sharing = share('a', screen(sourceId, withSound))
  const track = await soon(async () => {
    const capture = await lastCapture()
    expect(capture.id).toBe(sourceId)
    return capture.succeed()
  })
  await sharing
  return track
}

test('a camera goes to the server of the click, whichever is shown by the time it is open', async () => {
  const { invoke } = connectTabs()
  const sharing = share('a', camera)
  const capture = await lastCapture()
  useClientStore.setState({ activeConnectionId: 'b' })
  const track = capture.succeed()
  await sharing
  expect(called(invoke, 'media.startCamera')).toMatchObject([[{ ssrc: 10, maxBitrate: 1_200_000 }, 'a']])
  expect(seen.camera).toBe(track)
  // It is drawn only beside that server.
  expect(useInfoVideoDock.getState().own).toBeNull()
  useClientStore.setState({ activeConnectionId: 'a' })
  expect(useInfoVideoDock.getState().own?.cameraStream).toBeTruthy()
})

test.each([
  { chosen: true, seenByOthers: 1, told: '' },
  { chosen: false, seenByOthers: 0, told: 'Keine Bildschirmquelle ausgewählt' },
])('nobody sees a screen before the dialog of the system ends: $chosen', async (row) => {
  const { invoke } = connectTabs()
  const { readable, writable } = new TransformStream()
  const pictures = writable.getWriter()
  vi.stubGlobal('MediaStreamTrackProcessor', function processor() {
    return { readable }
  })
  const sharing = share('a', screen(ANY_SCREEN))
  const capture = await lastCapture()
  capture.succeed()
  await soon(() => expect(readable.locked).toBe(true))
  expect(called(invoke, 'media.startScreenShare')).toEqual([])

  if (row.chosen) pictures.write({ close() {} }).catch(() => {})
  else pictures.close()
  await sharing
  expect(called(invoke, 'media.startScreenShare')).toHaveLength(row.seenByOthers)
  expect(error()).toBe(row.told)
})

test('own broadcasts are all on one server, where people watch others, too', async () => {
  const { invoke } = connectTabs()
  const track = await shareScreen('screen:1:0')
  const sharing = share('b', camera)
  await soon(() => expect(captures).toHaveLength(2))
  captures[1]!.succeed()
  await sharing
  expect([track.readyState, called(invoke, 'media.stopBroadcast')]).toEqual([
    'ended',
    [[{ mode: 'screen' }, 'a']],
  ])
  expect(runningBroadcasts().map(({ connectionId }) => connectionId)).toEqual(['b'])

  stopAll()
  rtcSession.remoteWatchCount = 1
  await share('a', camera)
  expect([error(), captures.length]).toEqual([expect.stringContaining('Beende zuerst das Ansehen'), 2])
})

test.each([
  {
    what: 'its server is lost',
    end: () => setState('a', 'reconnecting'),
    says: 'Die Videoverbindung ist abgebrochen',
  },
  { what: 'people disconnect', end: () => setState('a', 'disconnected'), says: '' },
  { what: 'people stop it', end: () => stopMode('camera'), says: '' },
])('a camera that is still being opened goes off at once when $what', async ({ end, says }) => {
  const { invoke } = connectTabs()
  const sharing = share('a', camera)
  const capture = await lastCapture()
  end()
  const track = capture.succeed()
  await sharing
  expect([track.readyState, runningBroadcasts(), rtcSession.localTrackCount]).toEqual(['ended', [], 0])
  expect(error()).toContain(says)
  expect(called(invoke, 'media.startCamera')).toEqual([])
})

test('nobody sees the room while its blur has to begin anew', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  connectTabs()
  const sharing = share('a', { ...camera, background: { mode: 'blur', image: '' } })
  const first = (await lastCapture()).succeed('first')
  await sharing
  vi.advanceTimersByTime(60_000)
  breakBackground()
  await soon(() => expect(captures).toHaveLength(2))
  expect([seen.camera?.label, first.readyState]).toEqual(['first blurred', 'live'])
  captures[1]!.succeed('second')
  await soon(() => expect(seen.camera?.label).toBe('second blurred'))
  expect(first.readyState).toBe('ended')

  // It would break again and again.
  await soon(() => expect(runningBroadcasts()[0]?.change).toBeNull())
  breakBackground()
  await soon(() => expect(runningBroadcasts()).toEqual([]))
  expect([error(), captures.length]).toEqual([expect.stringContaining('Deine Kamera ist deshalb aus'), 2])
  vi.useRealTimers()
})

test('what cannot be captured or sent is told, and leaves nothing on', async () => {
  connectTabs({
    'media.startCamera': () => {
      throw codedError('rtc-not-owner', ': broadcastvideo camera')
    },
  })
  const denied = share('a', camera)
  ;(await lastCapture()).fail('NotAllowedError')
  await soon(() => expect(captures).toHaveLength(2))
  captures[1]!.fail('NotAllowedError')
  await denied
  expect([error(), runningBroadcasts()]).toEqual([expect.stringContaining('Kamerazugriff verweigert'), []])

  const refused = share('a', camera)
  await soon(() => expect(captures).toHaveLength(3))
  const track = captures[2]!.succeed()
  await refused
  expect([error(), track.readyState]).toEqual([expect.stringContaining('im Extrafenster'), 'ended'])
})

test('viewers see the newest source that could be captured, and never a dead picture', async () => {
  const { invoke } = connectTabs()
  const first = await shareScreen('window:1:0')

  // Overtaken before it is there: it is let go of.
  const second = share('a', screen('window:2:0'))
  await soon(() => expect(captures.at(-1)?.id).toBe('window:2:0'))
  const third = share('a', screen('window:3:0'))
  const overtaken = captures[1]!.succeed()
  await second
  expect([overtaken.readyState, seen.screen, first.readyState]).toEqual(['ended', first, 'live'])
  await soon(() => expect(captures.at(-1)?.id).toBe('window:3:0'))
  captures[2]!.fail('NotReadableError')
  await third
  expect([seen.screen, first.readyState, error()]).toEqual([
    first,
    'live',
    'Keine Bildschirmquelle ausgewählt',
  ])

  const fourth = await shareScreen('window:4:0')
  expect([seen.screen, fourth.readyState, first.readyState]).toEqual([fourth, 'live', 'ended'])
  expect(called(invoke, 'media.stopBroadcast')).toEqual([])
  expect(called(invoke, 'media.startScreenShare')).toHaveLength(1)

  // The window that people share is closed: the end of an older one means nothing.
  first.dispatchEvent(new Event('ended'))
  expect(runningBroadcasts()).toHaveLength(1)
  fourth.dispatchEvent(new Event('ended'))
  expect([runningBroadcasts(), called(invoke, 'media.stopBroadcast')]).toEqual([
    [],
    [[{ mode: 'screen' }, 'a']],
  ])
})

test('people read that their camera has gone off by itself', async () => {
  connectTabs()
  const sharing = share('a', camera)
  const track = (await lastCapture()).succeed()
  await sharing
  track.dispatchEvent(new Event('ended'))
  expect([runningBroadcasts(), error()]).toEqual([[], expect.stringContaining('nicht verfügbar')])
})

test('another screen than people have chosen is never sent', async () => {
  connectTabs()
  const sharing = share('a', screen('window:1:0'))
  const track = (await lastCapture()).succeed('screen:1:0')
  await sharing
  expect([track.readyState, runningBroadcasts(), error()]).toEqual([
    'ended',
    [],
    'Keine Bildschirmquelle ausgewählt',
  ])
})

test('the sound of the computer comes and goes beside the picture', async () => {
  const { invoke } = connectTabs()
  const sounds: Track[] = []
  sound.capture = async () => {
    sounds.push(new Track('sound'))
    return sounds.at(-1)
  }
  const picture = await shareScreen('screen:1:0', true)
  await toggleScreenSound()
  await toggleScreenSound()
  const ssrcs = called(invoke, 'media.startScreenShare').map(([payload]) => Object(payload).audioSsrc)
  expect(ssrcs).toEqual([21, 0, 21])
  expect([sounds.map(({ readyState }) => readyState), seen.sound, seen.screen]).toEqual([
    ['ended', 'live'],
    sounds[1],
    picture,
  ])

  sounds[1]!.stop()
  sounds[1]!.dispatchEvent(new Event('ended'))
  await soon(() => expect(useInfoVideoDock.getState().own).toMatchObject({ isScreenAudioLive: false }))
  sound.capture = async () => undefined
  await toggleScreenSound()
  expect([error(), picture.readyState]).toEqual([expect.stringContaining('läuft ohne Ton weiter'), 'live'])
})

test('camera and screen share one budget, and whichever goes on alone gets its own again', async () => {
  const { invoke } = connectTabs({
    'media.getVideoPermissions': () => ({ screen: true, camera: true, maxKbps: -1 }),
  })
  await shareScreen('screen:1:0')
  const sharing = share('a', camera)
  await soon(() => expect(captures).toHaveLength(2))
  captures[1]!.succeed()
  await sharing
  expect(called(invoke, 'media.startCamera')).toMatchObject([[{ maxBitrate: 7_200_000 }, 'a']])
  stopMode('camera')
  await soon(() =>
    expect(called(invoke, 'media.configureBroadcast')).toEqual([
      [{ mode: 'screen', bitrate: 7_200_000 }, 'a'],
      [{ mode: 'screen', bitrate: 6_000_000 }, 'a'],
    ]),
  )
})

test('in another channel, the encoder follows what the server lets through there', async () => {
  let isThere = false
  const { emit } = connectTabs({
    'media.configureBroadcast': () => (isThere ? { ok: true, bitrate: 1_000_000 } : { ok: false }),
  })
  await shareScreen('screen:1:0')
  const listed = (...broadcasts: { clientId: number; broadcastId: number; type: 1 }[]) =>
    emit('media.broadcastsChanged', { connectionId: 'a', broadcasts })
  const [others, own] = [
    { clientId: 2, broadcastId: 2, type: 1 } as const,
    { clientId: 1, broadcastId: 1, type: 1 } as const,
  ]
  listed()
  listed(others)
  await soon(() => expect(limits.encodings[0]).toMatchObject({ maxBitrate: 6_000_000 }))
  isThere = true
  listed(others, own)
  await soon(() => expect(limits.encodings[0]).toMatchObject({ maxBitrate: 1_000_000 }))
})

test.each([
  { isSamePlace: true, states: ['ended', 'live'], seenByOthers: 1, says: '' },
  {
    isSamePlace: false,
    states: ['ended', 'ended'],
    seenByOthers: 0,
    says: 'Die Videoverbindung ist abgebrochen',
  },
])('after a lost line, others see the newest source where they did before: $isSamePlace', async (row) => {
  const { invoke, emit } = connectTabs()
  const before = await shareScreen('screen:1:0')
  setState('a', 'reconnecting')
  // Nobody takes the connection elsewhere, and people may choose another window meanwhile.
  expect(rtcSession.localTrackCount).toBe(1)
  const chosen = await shareScreen('window:2:0')
  setState('a', 'connected')
  invoke.mockClear()
  emit('media.broadcasterReturned', { connectionId: 'b', isSamePlace: true })
  expect(called(invoke, 'media.startScreenShare')).toEqual([])
  emit('media.broadcasterReturned', { connectionId: 'a', isSamePlace: row.isSamePlace })
  await soon(() => expect([before, chosen].map(({ readyState }) => readyState)).toEqual(row.states))
  await soon(() => expect(called(invoke, 'media.startScreenShare')).toHaveLength(row.seenByOthers))
  expect(error()).toContain(row.says)
})

test('after a long sleep, nobody is seen before they ask for it, however soon the server is back', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const { emit } = connectTabs()
  const sleep = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000)
  const track = await shareScreen('screen:1:0')
  const states = [4, 4, 6].map((minutes) => {
    sleep(minutes)
    vi.advanceTimersByTime(1000)
    return track.readyState
  })
  expect(states).toEqual(['live', 'live', 'ended'])

  await shareScreen('window:2:0')
  setState('a', 'reconnecting')
  sleep(6)
  setState('a', 'connected')
  emit('media.broadcasterReturned', { connectionId: 'a', isSamePlace: true })
  expect([runningBroadcasts(), error()]).toEqual([
    [],
    expect.stringContaining('Die Videoverbindung ist abgebrochen'),
  ])
  vi.useRealTimers()
})

test('a lost connection for pictures is replaced by itself, but not twice in a minute', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  vi.advanceTimersByTime(3_600_000)
  const { invoke } = connectTabs()
  const track = await shareScreen('screen:1:0')
  const fail = () => {
    delete seen.screen
    rtcSession.localTrackCount = 0
    failTransport({ connectionId: 'a' })
  }
  for (const count of [2, 3]) {
    fail()
    await soon(() => expect(called(invoke, 'media.startScreenShare')).toHaveLength(count))
    expect([seen.screen, rtcSession.localTrackCount]).toEqual([track, 1])
    vi.advanceTimersByTime(61_000)
  }
  fail()
  vi.advanceTimersByTime(30_000)
  fail()
  expect([track.readyState, error()]).toEqual([
    'ended',
    expect.stringContaining('Die Videoverbindung ist abgebrochen'),
  ])
  vi.useRealTimers()
})
