import { PeerConnection, Video } from 'node-datachannel'
import { TRANSPORT_NUMBERS } from '../page-description.ts'

export type Peer = Awaited<ReturnType<typeof openPeer>>

/** The other end of a connection to the relay, as a page has it. It sends its picture under this SSRC. */
export async function openPeer(
  ssrc: number,
  transportNumberId: number,
  answerTo: (offer: string) => Promise<string>,
) {
  const connection = new PeerConnection('page', { iceServers: [], disableAutoNegotiation: true })
  const section = new Video('0', 'SendRecv')
  section.addVP8Codec(120)
  const track = connection.addTrack(section)
  const opened = new Promise<void>((resolve) => track.onOpen(resolve))
  connection.setLocalDescription('offer')
  const secrets = connection.localDescription()!.sdp.match(/^a=(ice-ufrag|ice-pwd|fingerprint):.*$/gm)!
  const offer = offerOf(secrets, [ssrc], transportNumberId)
  connection.setRemoteDescription(firstSectionOf(await answerTo(offer)), 'answer')
  await opened

  return {
    send: (packet: Buffer) => void (track.isOpen() && track.sendMessageBinary(packet)),
    hear: (listener: (packet: Buffer) => void) => track.onMessage(listener),
    close: () => connection.close(),
  }
}

/** As a page describes itself that sends pictures under these numbers. Without its secrets, nobody can connect to it. */
export function offerOf(secrets: string[], ssrcs: number[], transportNumberId = 3): string {
  const sections = Array.from({ length: 16 }, (_, position) => {
    const ssrc = ssrcs[position - 8]
    return [
      `m=${position < 8 ? 'audio' : 'video'} 9 UDP/TLS/RTP/SAVPF ${position < 8 ? '111 112' : '120 126'}`,
      `a=mid:${position}`,
      'a=sendrecv',
      ...(ssrc ? [`a=ssrc:${ssrc} cname:page`] : []),
    ]
  })
  const extension = `a=extmap:${transportNumberId} ${TRANSPORT_NUMBERS}`
  return ['v=0', ...secrets, extension, ...sections.flat()].join('\r\n')
}

export const NO_SECRETS = [
  'a=ice-ufrag:name',
  `a=ice-pwd:${'p'.repeat(24)}`,
  `a=fingerprint:sha-256 ${Array(32).fill('AB').join(':')}`,
]

/** The library gets to know one section, through which everything passes. */
function firstSectionOf(answer: string): string {
  const [head, first] = answer.split(/(?=^m=)/m)
  const connectionAlone = first!
    .replace(/^m=.*/, 'm=video 9 UDP/TLS/RTP/SAVPF 120')
    .replace(/^a=(rtpmap|fmtp|rtcp-fb|ssrc|msid).*\r\n/gm, '')
  return `${head!.replace(/BUNDLE .*/, 'BUNDLE 0')}${connectionAlone}a=rtpmap:120 VP8/90000\r\n`
}
