import { vi } from 'vitest'

/** What jsdom lacks of a page's connection for pictures: it describes its sections, and keeps the order of a real one. */
export class FakePeerConnection extends EventTarget {
  static all: FakePeerConnection[] = []

  signalingState: RTCSignalingState = 'stable'
  connectionState: RTCPeerConnectionState = 'new'
  transceivers: { mid: string; kind: string; direction: string; sender: object }[] = []
  candidates: (string | undefined)[] = []

  constructor() {
    super()
    FakePeerConnection.all.push(this)
  }

  addTransceiver(given: string | { kind: string }, { direction = 'sendrecv' } = {}) {
    const sender = {
      track: typeof given === 'string' ? null : given,
      async replaceTrack(track: { kind: string } | null) {
        this.track = track
      },
    }
    const kind = typeof given === 'string' ? given : given.kind
    const transceiver = { mid: String(this.transceivers.length), kind, direction, sender }
    this.transceivers.push(transceiver)
    return transceiver
  }

  createOffer = async () => ({ type: 'offer', sdp: this.#describe() })
  createAnswer = async () => ({ type: 'answer', sdp: this.#describe() })

  async setLocalDescription({ type }: { type: RTCSdpType }) {
    this.#go(type, 'have-local-offer', 'have-remote-offer')
  }
  async setRemoteDescription({ type }: { type: RTCSdpType }) {
    this.#go(type, 'have-remote-offer', 'have-local-offer')
  }
  async addIceCandidate({ candidate }: RTCIceCandidateInit) {
    this.candidates.push(candidate)
  }

  close() {
    this.signalingState = 'closed'
  }

  /** The browser has found an address of its own. */
  find(candidate: string) {
    this.dispatchEvent(
      Object.assign(new Event('icecandidate'), { candidate: { candidate, sdpMLineIndex: 0 } }),
    )
  }
  become(state: RTCPeerConnectionState) {
    this.connectionState = state
    this.dispatchEvent(new Event('connectionstatechange'))
  }
  /** A stream arrives in a section. */
  receive(section: number, track = new FakeTrack(this.transceivers[section]!.kind)) {
    const transceiver = this.transceivers[section]
    this.dispatchEvent(Object.assign(new Event('track'), { track, transceiver }))
    return track
  }

  #go(type: RTCSdpType, offered: RTCSignalingState, answers: RTCSignalingState) {
    const [from, to] = {
      offer: [['stable', offered], offered] as const,
      answer: [[answers], 'stable'] as const,
      pranswer: [[], 'stable'] as const,
      rollback: [[offered], 'stable'] as const,
    }[type]
    if (!(from as readonly string[]).includes(this.signalingState))
      throw new Error(`No ${type} in ${this.signalingState}`)
    this.signalingState = to
  }

  #describe = () =>
    describeSections(this.transceivers.map(({ kind }, section) => ({ kind, ssrc: 100 + section })))
}

/** A description as sparse as it can be. */
export const describeSections = (sections: { kind: string; ssrc?: number }[]): string =>
  [
    ...['v=0', 'o=- 1 1 IN IP4 127.0.0.1', 's=-', 't=0 0'],
    ...sections.flatMap(({ kind, ssrc }, mid) => [
      `m=${kind} 9 UDP/TLS/RTP/SAVPF 111 112 120`,
      `a=mid:${mid}`,
      ...(ssrc === undefined ? [] : [`a=ssrc:${ssrc} cname:it`]),
    ]),
    '',
  ].join('\r\n')

let tracks = 0
export class FakeTrack extends EventTarget {
  id = `track-${++tracks}`
  kind: string
  readyState = 'live'
  enabled = true
  muted = false
  constructor(kind: string) {
    super()
    this.kind = kind
  }
  stop() {
    this.readyState = 'ended'
  }
}

class FakeStream {
  #tracks: FakeTrack[]
  constructor(tracks: FakeTrack[] = []) {
    this.#tracks = [...tracks]
  }
  getTracks = () => [...this.#tracks]
  getVideoTracks = () => this.#tracks.filter(({ kind }) => kind === 'video')
  getAudioTracks = () => this.#tracks.filter(({ kind }) => kind === 'audio')
  getTrackById = (id: string) => this.#tracks.find((track) => track.id === id) ?? null
  addTrack = (track: FakeTrack) => void this.#tracks.push(track)
  removeTrack = (track: FakeTrack) => void this.#tracks.splice(this.#tracks.indexOf(track), 1)
}

/** Until `vi.unstubAllGlobals`. */
export function connectFakePeers(): void {
  FakePeerConnection.all = []
  vi.stubGlobal('RTCPeerConnection', FakePeerConnection)
  vi.stubGlobal('MediaStream', FakeStream)
  const canvas = HTMLCanvasElement.prototype
  vi.spyOn(canvas, 'getContext').mockReturnValue(null)
  canvas.captureStream = () => new FakeStream([new FakeTrack('video')]) as never
}
