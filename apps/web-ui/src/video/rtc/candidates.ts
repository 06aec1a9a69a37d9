import type { RtcIceCandidate } from '@brondal/shared/video/records.ts'

/** What a server writes of a candidate of its own. */
type ServerCandidate = Readonly<Record<string, string | undefined>>

export type Candidates = ReturnType<typeof followCandidates>

/**
 * The addresses by which page and server find each other. Until a description of the server's stands, neither side can
 * use them.
 */
export function followCandidates(connection: RTCPeerConnection, send: (own: RtcIceCandidate) => void) {
  let isReady = false
  let held: RtcIceCandidate[] = []
  const heldOfServer: RTCIceCandidateInit[] = []

  connection.addEventListener('icecandidate', ({ candidate }) => {
    const own = candidate ? ownCandidate(candidate) : {}
    if (!own) return
    if (isReady) send(own)
    else held.push(own)
  })

  const add = (candidate: RTCIceCandidateInit) => connection.addIceCandidate(candidate).catch(() => {})

  return {
    async take(row: ServerCandidate) {
      const text = row.candidate?.trim()
      // The server has no more.
      if (!text) return
      const line = Number(row.medialine ?? row.media_line ?? 0)
      const candidate = { candidate: withPrefix(text), sdpMLineIndex: line || 0 }
      if (isReady) await add(candidate)
      else if (heldOfServer.length < MOST_HELD) heldOfServer.push(candidate)
    },
    /** The description of the server's stands. */
    async release() {
      isReady = true
      for (const own of held.splice(0)) send(own)
      for (const candidate of heldOfServer.splice(0)) await add(candidate)
    },
    /** An offer was taken back before the server has answered any: the next one finds its own. */
    forgetHeld() {
      held = []
    },
  }
}

const MOST_HELD = 100

function ownCandidate({ candidate, address, sdpMLineIndex }: RTCIceCandidate): RtcIceCandidate | undefined {
  // Names of the local network mean nothing to a server.
  if (!candidate || address?.endsWith('.local') || /\.local\b/i.test(candidate)) return undefined
  return { mediaLine: sdpMLineIndex ?? 0, candidate: withPrefix(candidate) }
}

const withPrefix = (text: string) => (text.startsWith('candidate:') ? text : `candidate:${text}`)
