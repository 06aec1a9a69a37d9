// @vitest-environment jsdom

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectBridge } from '../../testing/bridge.ts'
import { resetStore } from '../../testing/store.ts'
import { createRtcSession, RTC_SESSION_RELEASED, type RtcSession } from './rtc-session.ts'
import { connectFakePeers, describeSections, FakePeerConnection, FakeTrack } from './testing.ts'

const connectionId = 'one'
/** The sections of the server, by the same order as the page's. */
const SSRCS = Array.from({ length: 16 }, (_, section) => ({
  kind: section < 8 ? 'audio' : 'video',
  ssrc: 1000 + section,
}))
/**
 * The first video section, with SSRC 1008 on the server's side.
 */
const CAMERA = 8
const [ADA, BERT] = [5, 6]

let bridge: ReturnType<typeof connectBridge>
let session: RtcSession
/** What the page has said to the server, whether the server answers its offers, and when it gets them. */
let said: string[]
/**
 * Read when `line` lets an offer through, not when the page sends it.
 */
let isAnswering: boolean
let line: Promise<void>
/**
 * Stays open until a test resolves it, so a new connection's offer is held back after a reset.
 */
let reset: PromiseWithResolvers<void>
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  connectFakePeers()
  resetStore({ activeConnectionId: connectionId })
  said = []
  isAnswering = true
  line = Promise.resolve()
  reset = Promise.withResolvers()
  bridge = connectBridge((name, payload) => {
    const { mode, candidate } = Object(payload)
    said.push(mode ?? candidate ?? name)
    // The answer goes out before the page learns that its offer has arrived.
    if (mode === 'offer') return line.then(() => void (isAnswering && tell('answer')))
    if (name === 'media.resetRtcSession') return reset.promise
  })
  session = createRtcSession()
  // With a count of 0 the session is idle: it would ignore the server's offers.
  session.localTrackCount = 1
})
afterEach(() => {
  // Ends the last connection while the fakes are still in place.
  session.forceReset()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const tell = (mode: string) =>
  bridge.emit('media.rtcDescriptionReceived', { connectionId, mode, sdp: describeSections(SSRCS) })
/**
 * `media` is 2 for a camera, 3 for a screen and 4 for the sound of a screen. An `sclid` of 0
 * releases the section.
 */
const assign = (section: number, sclid: number, media: number) =>
  bridge.emit('media.rtcStreamAssigned', {
    connectionId,
    streamid: String(1000 + section),
    sclid: String(sclid),
    media: String(media),
  })
/**
 * The newest one, since a session opens another after its connection has ended.
 */
const peer = () => FakePeerConnection.all.at(-1)!
/**
 * Lets pending promises run on without moving the clock, so no time limit comes closer.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

// Eight sounds are the screen's own section and seven further ones. Camera and screen follow as
// sections 8 and 9, then six more videos.
test('the sections stand in the order that servers know', async () => {
  await session.negotiate()
  const inWords = peer().transceivers.map(({ kind, direction }) => `${kind} ${direction}`)
  expect(inWords).toEqual([
    ...Array(8).fill('audio recvonly'),
    ...Array(2).fill('video sendrecv'),
    ...Array(6).fill('video recvonly'),
  ])
  expect([session.getLocalVideoSsrc('camera'), session.getLocalVideoSsrc('screen')]).toEqual([108, 109])
})

test('an offer that the server never answers blocks none of those after it', async () => {
  isAnswering = false
  // The expectation is attached before the clock moves, so that the rejection finds a handler.
  const first = expect(session.negotiate()).rejects.toThrow('Der Server hat die Videoübertragung nicht')
  // The time limit starts once the offer is sent, which happens at once here. When it expires, the
  // offer is rolled back and the next can be made.
  await vi.advanceTimersByTimeAsync(12_000)
  await first
  isAnswering = true
  await session.negotiate()
  expect(said).toEqual(['offer', 'offer'])
})

test('an offer that waits behind a dead line is made once', async () => {
  const back = Promise.withResolvers<void>()
  line = back.promise
  const negotiated = session.negotiate()
  // More than twice the 12 seconds allowed for an answer. They don't begin to count while the
  // offer is still on its way.
  await vi.advanceTimersByTimeAsync(25_000)
  back.resolve()
  await negotiated
  expect(said).toEqual(['offer'])
})

test('when both make an offer, the server’s holds and the own one follows it', async () => {
  isAnswering = false
  const negotiated = session.negotiate()
  await settled()
  // Set before the server's offer arrives, because the repeated own offer needs an answer.
  isAnswering = true
  tell('offer')
  await negotiated
  // The server's offer rolls back the own one and is answered; `negotiate` then sees 'overtaken'
  // and goes round again.
  expect(said).toEqual(['offer', 'answer', 'offer'])
})

test('addresses wait for the description that they belong to', async () => {
  isAnswering = false
  const negotiated = session.negotiate()
  await settled()
  peer().find('candidate:1 1 udp 1 192.0.2.1 5000 typ host')
  // Dropped for its `.local` name, so it is missing even after the answer.
  peer().find('candidate:2 1 udp 1 some-name.local 5000 typ host')
  bridge.emit('media.rtcIceCandidateReceived', { connectionId, candidate: '3 1 udp 1 192.0.2.2 9 typ host' })
  await settled()
  // Both directions hold their addresses back: the page has sent just its offer, and the
  // connection has been given none.
  expect([said, peer().candidates]).toEqual([['offer'], []])

  tell('answer')
  await negotiated
  expect(said).toEqual(['offer', 'candidate:1 1 udp 1 192.0.2.1 5000 typ host'])
  expect(peer().candidates).toEqual(['candidate:3 1 udp 1 192.0.2.2 9 typ host'])
})

test.each([
  { when: 'nobody needs it', end: () => session.releasePeerIfIdle() },
  { when: 'the server was lost', end: () => session.forceReset() },
])(
  'what the server says of a connection that ended when $when does not reach the next one',
  async ({ end }) => {
    isAnswering = false
    const cutOff = expect(session.negotiate()).rejects.toThrow(RTC_SESSION_RELEASED)
    await settled()
    // `releasePeerIfIdle` does nothing while a track is counted.
    session.localTrackCount = 0
    end()
    await cutOff

    session.localTrackCount = 1
    const negotiated = session.negotiate()
    await settled()
    // A late answer to the first offer. The new connection has made its own by now, but waits for
    // the reset before it sends it.
    tell('answer')
    await settled()
    // Had the late answer been taken, the state would no longer be this one.
    expect(peer().signalingState).toBe('have-local-offer')
    expect(said).toEqual(['offer', 'media.resetRtcSession'])
    isAnswering = true
    reset.resolve()
    await negotiated
    expect(said).toEqual(['offer', 'media.resetRtcSession', 'offer'])
  },
)

test('a connection that ends before it could be offered is never offered', async () => {
  await session.negotiate()
  session.forceReset()
  const cutOff = expect(session.negotiate()).rejects.toThrow(RTC_SESSION_RELEASED)
  await settled()
  // The second connection ends while its offer waits for the reset. Once that is through, its
  // aborted signal stops the offer, and the third connection's is sent alone.
  session.forceReset()
  const negotiated = session.negotiate()
  await cutOff
  reset.resolve()
  // The count is 0 since `forceReset`, but an idle session turns away just offers, not answers.
  await negotiated
  expect(said).toEqual(['offer', 'media.resetRtcSession', 'media.resetRtcSession', 'offer'])
})

test('a picture is told when it is there, with the sound that belongs to it', async () => {
  const seen: [clientId: number, type: number, sounds: number][] = []
  session.onRemoteVideo(({ clientId, type, stream }) =>
    seen.push([clientId, type, stream.getAudioTracks().length]),
  )
  await session.negotiate()
  const track = new FakeTrack('video')
  // A section may open before it has a picture, so the assignment below tells nobody until
  // 'unmute'.
  track.muted = true
  peer().receive(CAMERA, track)
  const sound = peer().receive(0)
  peer().receive(1)
  assign(CAMERA, ADA, 3)
  expect(seen).toEqual([])
  track.muted = false
  track.dispatchEvent(new Event('unmute'))
  // Bert's sound must not end up in Ada's screen, so this adds nothing to `seen`.
  assign(1, BERT, 4)
  assign(0, ADA, 4)
  expect(session.getRemoteAudioRole(sound.id)).toEqual({ kind: 'share', clientId: ADA })
  // Releasing the section takes the sound out of Ada's stream, which is told again with 0 sounds.
  assign(0, 0, 4)
  // The same section now carries Bert's camera. His screen sound is still assigned, but a camera
  // picture gets none.
  assign(CAMERA, BERT, 2)
  expect(seen).toEqual([
    [ADA, 1, 0],
    [ADA, 1, 1],
    [ADA, 1, 0],
    [BERT, 0, 0],
  ])
})

test('a connection that is lost for good is given up, and not twice at once', async () => {
  const failures: unknown[] = []
  // Notes the count at the moment of the call: it was 1, and has to be 0 before listeners publish
  // again.
  session.onTransportFailure((failure) => failures.push([failure.connectionId, session.localTrackCount]))
  session.bindMediaConnection(connectionId)
  session.ensurePeer()
  peer().become('disconnected')
  // Seven seconds without a connection are still forgiven, and coming back calls off the wait.
  await vi.advanceTimersByTimeAsync(7000)
  peer().become('connected')
  await vi.advanceTimersByTimeAsync(7000)
  expect(failures).toEqual([])

  peer().become('disconnected')
  await vi.advanceTimersByTimeAsync(8000)
  expect(failures).toEqual([[connectionId, 0]])
  expect(said).toEqual(['media.resetRtcSession'])

  // The lost connection was closed, so a new one is needed to fail again. The binding to the
  // server tab stays.
  session.ensurePeer()
  await vi.advanceTimersByTimeAsync(4000)
  peer().become('failed')
  // 4000 and 5999 make 9999 ms since the first failure was seen; the second is reported one
  // millisecond later.
  await vi.advanceTimersByTimeAsync(5999)
  expect(failures).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(failures).toHaveLength(2)
})
