import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { createListeners } from './listeners.ts'
import { openPeer, type Peer } from './peer.ts'
import type { RemoteAudioRole, RemoteVideo } from './received.ts'
import { createServerLine } from './server-line.ts'
import { createTransportWatch } from './transport-failure.ts'

/** What goes over the page's one connection for pictures: own broadcasts, and those that people watch. */
export type RtcSession = {
  /** Own pictures that are sent. Whoever sends counts them, and whoever watches counts `remoteWatchCount`. */
  localTrackCount: number
  remoteWatchCount: number

  /** The server tab that it belongs to, whichever is shown. */
  bindMediaConnection(connectionId: string | null): void
  getMediaConnectionId(): string | null

  /** The open connection, or a new one. */
  ensurePeer(): RTCPeerConnection
  getPeer(): RTCPeerConnection | null

  /** Others see the track after the next `negotiate`, or at once where it takes the place of another. */
  setVideoTrack(slot: VideoBroadcastMode, track: MediaStreamTrack): Promise<RTCRtpSender>
  clearVideoTrack(slot: VideoBroadcastMode): Promise<void>
  /** The sound of the shared screen. Without a living track the answer is null. */
  setScreenAudioTrack(track: MediaStreamTrack | null): Promise<RTCRtpSender | null>
  clearScreenAudioTrack(): Promise<void>
  /** By these numbers the server knows own broadcasts. They are there after the first `negotiate`. */
  getLocalVideoSsrc(slot: VideoBroadcastMode): number | undefined
  getLocalScreenAudioSsrc(): number | undefined

  /** Tells the server what is sent now, and waits until it has agreed. */
  negotiate(): Promise<void>
  prepareForWatch(): Promise<void>

  releasePeerIfIdle(): void
  /** For a server that was lost, whoever uses it. */
  forceReset(): void

  /** Each gives the function that ends the subscription. */
  onTrack(listener: (event: RTCTrackEvent) => void): () => void
  onRemoteVideo(listener: (video: RemoteVideo) => void): () => void
  /** The connection was lost, and everything is to be published and watched again. Both counts are 0 by then. */
  onTransportFailure(listener: (failure: { connectionId: string | null }) => void): () => void
  onAudioAssignment(listener: () => void): () => void
  getRemoteAudioRole(trackId: string): RemoteAudioRole
}

/** What fails with the end of its connection says this. Nobody is to read it: whoever ended it knows. */
export const RTC_SESSION_RELEASED = 'RTC session released'

export const rtcSession = createRtcSession()

export function createRtcSession(): RtcSession {
  let peer: Peer | undefined
  const server = createServerLine()
  const trackListeners = createListeners<[RTCTrackEvent]>()
  const videoListeners = createListeners<[RemoteVideo]>()
  const audioListeners = createListeners<[]>()
  const failureListeners = createListeners<[{ connectionId: string | null }]>()

  const session: RtcSession = {
    localTrackCount: 0,
    remoteWatchCount: 0,

    bindMediaConnection: server.bind,
    getMediaConnectionId: server.boundId,

    ensurePeer: () => openOnce().connection,
    getPeer: () => peer?.connection ?? null,

    setVideoTrack: (slot, track) => openOnce().slots.show(slot, track),
    clearVideoTrack: async (slot) => peer?.slots.clear(slot),
    setScreenAudioTrack: (track) => openOnce().screenSound.send(track),
    clearScreenAudioTrack: async () => void (await peer?.screenSound.send(null)),
    getLocalVideoSsrc: (slot) => peer?.sdp.getLocalSsrc(peer.slots.midOf(slot)),
    getLocalScreenAudioSsrc: () => peer?.sdp.getLocalSsrc(peer.screenSound.mid()),

    negotiate: () => untilClosed(({ negotiation }) => negotiation.negotiate()),
    prepareForWatch: () => untilClosed(({ negotiation }) => negotiation.agreeOnce()),

    releasePeerIfIdle() {
      if (!isIdle()) return
      if (peer) server.reset()
      close()
      server.bind(null)
    },
    forceReset() {
      // By the time a page hears of the loss, its last offer may have reached the server over the next connection.
      if (peer) server.reset()
      close()
      forgetUsers()
      server.bind(null)
    },

    onTrack: trackListeners.add,
    onRemoteVideo: videoListeners.add,
    onTransportFailure: failureListeners.add,
    onAudioAssignment: audioListeners.add,
    getRemoteAudioRole: (trackId) => peer?.received.roleOf(trackId) ?? { kind: 'unknown' },
  }

  const isIdle = () => session.localTrackCount <= 0 && session.remoteWatchCount <= 0
  function forgetUsers() {
    session.localTrackCount = 0
    session.remoteWatchCount = 0
  }

  const watchTransport = createTransportWatch(() => {
    console.warn('[rtc] The connection for pictures was lost')
    server.reset()
    close()
    forgetUsers()
    failureListeners.tell({ connectionId: server.boundId() })
  })

  function openOnce(): Peer {
    if (peer) return peer
    const opened = openPeer({
      onVideo: videoListeners.tell,
      onAudioRoles: audioListeners.tell,
      async sendDescription(description) {
        await server.hasReset()
        // Another one may have taken its place meanwhile, and the server knows only one.
        opened.signal.throwIfAborted()
        await server.ask('media.sendRtcDescription', description)
      },
      sendCandidate: (candidate) => server.ask('media.sendRtcIceCandidate', candidate).catch(() => {}),
    })
    peer = opened
    opened.connection.addEventListener('track', trackListeners.tell)
    followServer(opened)
    watchTransport(opened.connection, opened.signal)
    return opened
  }

  function close() {
    const closed = peer
    peer = undefined
    closed?.close(new Error(RTC_SESSION_RELEASED))
    if (closed) audioListeners.tell()
  }

  /** What is under way when the connection ends fails with it: a closed one answers nothing any more. */
  function untilClosed(work: (open: Peer) => Promise<void>): Promise<void> {
    const open = openOnce()
    const { promise, resolve, reject } = Promise.withResolvers<void>()
    open.signal.addEventListener('abort', () => reject(open.signal.reason))
    work(open).then(resolve, reject)
    return promise
  }

  function followServer({ negotiation, candidates, received, signal }: Peer) {
    server.follow(
      {
        'media.rtcDescriptionReceived': ({ mode, sdp }) => {
          const kind = mode?.toLowerCase()
          if (!sdp || (kind !== 'offer' && kind !== 'answer')) return
          // Nobody waits for it any more.
          if (kind === 'offer' && isIdle()) return
          negotiation.take(kind, sdp)
        },
        'media.rtcIceCandidateReceived': candidates.take,
        'media.rtcStreamAssigned': received.assign,
        'media.rtcStreamStateChanged': received.tellAgain,
      },
      signal,
    )
  }

  return session
}
