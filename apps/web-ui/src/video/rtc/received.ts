import type { RtcStreamAssignment, VideoBroadcastType } from '@brondal/shared/video/records.ts'
import type { SdpProcessor } from './sdp-processor.ts'

export type RemoteVideo = { clientId: number; type: VideoBroadcastType; stream: MediaStream }

export type RemoteAudioRole = { kind: 'voice' } | { kind: 'share'; clientId: number } | { kind: 'unknown' }

export type ReceivedListeners = { onVideo(video: RemoteVideo): void; onAudioRoles(): void }

const SCREEN = 1

/**
 * The pictures and sounds that arrive, and whose they are. Both are told apart by their SSRC, and either the stream or
 * the server's word about it comes first.
 */
export function followReceived(
  connection: RTCPeerConnection,
  sdp: SdpProcessor,
  { onVideo, onAudioRoles }: ReceivedListeners,
) {
  const streams = new Map<number, MediaStream>()
  /** Pictures whose SSRC the server has not named, the oldest first. */
  const unnamed: MediaStream[] = []
  const videos = new Map<number, Omit<RemoteVideo, 'stream'>>()
  const sounds = new Map<number, RemoteAudioRole>()
  const soundTracks = new Map<string, { track: MediaStreamTrack; section: RTCRtpTransceiver }>()

  connection.addEventListener('track', ({ track, transceiver }) => {
    if (track.kind === 'audio') {
      soundTracks.set(track.id, { track, section: transceiver })
      track.addEventListener('ended', () => soundTracks.delete(track.id))
      settleSounds()
      return
    }
    const stream = new MediaStream([track])
    track.addEventListener('unmute', () => {
      for (const [ssrc, known] of streams) if (known.getTrackById(track.id)) tell(ssrc)
    })
    const ssrc = sdp.getRemoteSsrc(transceiver.mid)
    if (ssrc === undefined) {
      unnamed.push(stream)
      nameStreams()
    } else {
      streams.set(ssrc, stream)
      settleSounds()
      tell(ssrc)
    }
  })

  /** Servers may open a section long before it has a picture. Until then its track is muted. */
  function tell(ssrc: number): void {
    const video = videos.get(ssrc)
    const stream = streams.get(ssrc)
    if (video && stream?.getVideoTracks().some(({ muted }) => !muted)) onVideo({ ...video, stream })
  }

  /** Servers open sections and assign them in the same order. */
  function nameStreams(): void {
    for (const ssrc of videos.keys()) {
      if (streams.has(ssrc)) continue
      const oldest = unnamed.shift()
      if (!oldest) return
      streams.set(ssrc, oldest)
      settleSounds()
      tell(ssrc)
    }
  }

  function assignVideo(ssrc: number, clientId: number, type: VideoBroadcastType): void {
    const before = videos.get(ssrc)
    const stream = streams.get(ssrc)
    videos.set(ssrc, { clientId, type })
    // Whoever still shows the stream as somebody else's must not get what is new in it.
    if (stream && before && (before.clientId !== clientId || before.type !== type))
      streams.set(ssrc, new MediaStream(stream.getVideoTracks()))
    settleSounds()
    tell(ssrc)
    nameStreams()
  }

  function assignSound(ssrc: number, role: RemoteAudioRole): void {
    sounds.set(ssrc, role)
    settleSounds()
    onAudioRoles()
  }

  /** The server uses the section again, without a new stream: this one stays. */
  function release(ssrc: number): void {
    videos.delete(ssrc)
    const wasSound = sounds.delete(ssrc)
    settleSounds()
    if (wasSound) onAudioRoles()
  }

  /** A shared screen carries the sound that was assigned to its client, and no other. */
  function settleSounds(): void {
    for (const [ssrc, stream] of streams) {
      const video = videos.get(ssrc)
      const wanted = new Set(video?.type === SCREEN ? soundsOf(video.clientId) : [])
      const surplus = stream.getAudioTracks().filter((track) => !wanted.has(track))
      const missing = [...wanted].filter((track) => !stream.getTrackById(track.id))
      for (const track of surplus) stream.removeTrack(track)
      for (const track of missing) stream.addTrack(track)
      if (surplus.length + missing.length > 0) tell(ssrc)
    }
  }

  function soundsOf(clientId: number): MediaStreamTrack[] {
    return [...soundTracks.values()]
      .filter(({ track, section }) => {
        const role = roleOf(section)
        return track.readyState === 'live' && role.kind === 'share' && role.clientId === clientId
      })
      .map(({ track }) => track)
  }

  const roleOf = (section: RTCRtpTransceiver | undefined): RemoteAudioRole =>
    sounds.get(sdp.getRemoteSsrc(section?.mid) ?? 0) ?? { kind: 'unknown' }

  return {
    assign(assignment: RtcStreamAssignment): void {
      const ssrc = ssrcOf(assignment)
      const clientId = Number(assignment.sclid ?? assignment.clientId ?? 0)
      if (!ssrc) return
      const assigned = ASSIGNED[Number(assignment.media ?? -1)]
      if (!clientId) release(ssrc)
      else if (assigned === 'voice') assignSound(ssrc, { kind: 'voice' })
      else if (assigned === 'share') assignSound(ssrc, { kind: 'share', clientId })
      else if (assigned !== undefined) assignVideo(ssrc, clientId, assigned)
    },
    tellAgain: (state: RtcStreamAssignment) => tell(ssrcOf(state)),
    roleOf: (trackId: string) => roleOf(soundTracks.get(trackId)?.section),
  }
}

/** What servers write for the media of a stream: voice, whisper, camera, screen, and the sound of a screen. */
const ASSIGNED = ['voice', 'voice', 0, 1, 'share'] as const

const ssrcOf = ({ streamid, streamId }: RtcStreamAssignment) => Number(streamid ?? streamId ?? 0) >>> 0
