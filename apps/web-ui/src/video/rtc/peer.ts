import type { RtcIceCandidate, RtcSessionDescription } from '@brondal/shared/video/records.ts'
import { readSetting } from '../../settings/settings.ts'
import { followCandidates } from './candidates.ts'
import { createNegotiation } from './negotiation.ts'
import { followReceived, type ReceivedListeners } from './received.ts'
import { openScreenSound } from './screen-sound.ts'
import { createSdpProcessor } from './sdp-processor.ts'
import { openVideoSlots } from './video-slots.ts'

const FURTHER_SOUNDS = 7
const FURTHER_VIDEOS = 6
/** So many can be watched at a time: others' pictures also come through the sections of the own camera and screen. */
export const MOST_VIDEOS = FURTHER_VIDEOS + 2

type PeerOptions = ReceivedListeners & {
  sendDescription(description: RtcSessionDescription): Promise<void>
  sendCandidate(candidate: RtcIceCandidate): void
}

export type Peer = ReturnType<typeof openPeer>

/** One connection for pictures, from its first offer to its end. The next one begins with nothing of it. */
export function openPeer({ sendDescription, sendCandidate, ...listeners }: PeerOptions) {
  const closing = new AbortController()
  const { signal } = closing
  const connection = new RTCPeerConnection({
    bundlePolicy: 'max-bundle',
    rtcpMuxPolicy: 'require',
    iceServers: readSetting('brondal.settings.video.stunServers').map((urls) => ({ urls })),
  })
  const sdp = createSdpProcessor()
  const candidates = followCandidates(connection, sendCandidate)
  const received = followReceived(connection, sdp, listeners)

  // Servers know the sections by this order.
  const screenSound = openScreenSound(connection)
  for (let count = 0; count < FURTHER_SOUNDS; count++)
    connection.addTransceiver('audio', { direction: 'recvonly' })
  const slots = openVideoSlots(connection, signal)
  for (let count = 0; count < FURTHER_VIDEOS; count++)
    connection.addTransceiver('video', { direction: 'recvonly' })

  const negotiation = createNegotiation({
    ...{ connection, signal, sdp, candidates },
    stereoMid: screenSound.midToOffer,
    send: sendDescription,
  })

  return {
    ...{ connection, signal, sdp, candidates, received, slots, screenSound, negotiation },
    close(reason: Error) {
      connection.close()
      closing.abort(reason)
    },
  }
}
