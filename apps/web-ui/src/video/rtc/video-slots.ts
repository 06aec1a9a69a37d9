import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'

/**
 * The two sections that own pictures go through. Without one, a black picture stands in for it, so that each keeps its
 * SSRC.
 */
export function openVideoSlots(connection: RTCPeerConnection, signal: AbortSignal) {
  const slots = { camera: openSlot(), screen: openSlot() }

  function openSlot() {
    const black = createBlackTrack()
    signal.addEventListener('abort', () => black.stop())
    return { transceiver: connection.addTransceiver(black, { direction: 'sendrecv' }), black }
  }

  return {
    async show(slot: VideoBroadcastMode, track: MediaStreamTrack): Promise<RTCRtpSender> {
      const { sender } = slots[slot].transceiver
      await sender.replaceTrack(track)
      return sender
    },
    async clear(slot: VideoBroadcastMode): Promise<void> {
      const { transceiver, black } = slots[slot]
      await transceiver.sender.replaceTrack(black).catch(() => {})
    },
    midOf: (slot: VideoBroadcastMode) => slots[slot].transceiver.mid,
  }
}

function createBlackTrack(): MediaStreamTrack {
  const canvas = document.createElement('canvas')
  canvas.width = 16
  canvas.height = 16
  canvas.getContext('2d')?.fillRect(0, 0, canvas.width, canvas.height)
  const track = canvas.captureStream(1).getVideoTracks()[0]!
  track.enabled = false
  return track
}
