/** The section that the sound of the own shared screen goes through: the first one for sound. */
export function openScreenSound(connection: RTCPeerConnection) {
  const transceiver = connection.addTransceiver('audio', { direction: 'recvonly' })
  const { sender } = transceiver

  async function send(track: MediaStreamTrack | null): Promise<RTCRtpSender | null> {
    const heard = track && isHeard(track) ? track : null
    await sender.replaceTrack(heard).catch(() => {})
    transceiver.direction = heard ? 'sendrecv' : 'recvonly'
    return heard && sender
  }

  return {
    send,
    /** Its section while it sends. Sound that has ended is not offered. */
    async midToOffer(): Promise<string | null> {
      if (sender.track && !isHeard(sender.track)) await send(null)
      return sender.track && (transceiver.mid ?? FIRST_MID)
    },
    mid: () => transceiver.mid,
  }
}

/** It has no number of its own before the first offer. */
const FIRST_MID = '0'

const isHeard = ({ readyState, enabled }: MediaStreamTrack) => readyState === 'live' && enabled
