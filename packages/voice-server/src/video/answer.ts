import { type Direction, MONO, type Secrets, STEREO, TRANSPORT_NUMBERS } from './page-description.ts'

/** How the relay describes its end of the connection to a page. */
export type Answer = Secrets & {
  /** Grows with each answer. */
  version: number
  transportNumberId: number
  address: string
  port: number
  sections: AnsweredSection[]
}

type AnsweredSection = {
  mid: string
  kind: 'picture' | 'sound'
  isStereo: boolean
  direction: Direction
  ssrc: number
  /** A picture and its sound that have the same are played in time with each other. */
  streamName: string
}

const VP8 = 120

const FEEDBACK = {
  picture: ['nack', 'nack pli', 'ccm fir', 'transport-cc'],
  sound: ['nack', 'transport-cc'],
}

export function writeAnswer(own: Answer): string {
  const { version, sections } = own
  const lines = [
    'v=0',
    `o=- 1 ${version} IN IP4 127.0.0.1`,
    's=-',
    't=0 0',
    `a=group:BUNDLE ${sections.map(({ mid }) => mid).join(' ')}`,
    'a=msid-semantic: WMS *',
    ...sections.flatMap((section, position) => [
      ...formatLines(section),
      `a=mid:${section.mid}`,
      `a=${section.direction}`,
      'a=rtcp-mux',
      'a=rtcp-rsize',
      'a=setup:active',
      `a=ice-ufrag:${own.iceName}`,
      `a=ice-pwd:${own.icePassword}`,
      `a=fingerprint:${own.fingerprint}`,
      ...(own.transportNumberId ? [`a=extmap:${own.transportNumberId} ${TRANSPORT_NUMBERS}`] : []),
      `a=msid:${section.streamName} ${section.mid}`,
      `a=ssrc:${section.ssrc} cname:${section.streamName}`,
      // All sections share the connection of the first.
      ...(position === 0 ? candidateLines(own) : []),
    ]),
  ]
  return `${lines.join('\r\n')}\r\n`
}

function formatLines({ kind, isStereo }: AnsweredSection): string[] {
  const sounds = isStereo ? [STEREO, MONO] : [MONO, STEREO]
  const formats = kind === 'picture' ? [VP8] : sounds
  return [
    `m=${kind === 'picture' ? 'video' : 'audio'} 9 UDP/TLS/RTP/SAVPF ${formats.join(' ')}`,
    'c=IN IP4 0.0.0.0',
    ...formats.flatMap((format) => [
      `a=rtpmap:${format} ${kind === 'picture' ? 'VP8/90000' : 'opus/48000/2'}`,
      ...FEEDBACK[kind].map((feedback) => `a=rtcp-fb:${format} ${feedback}`),
      ...(kind === 'sound' ? [opusLine(format, Number(format === STEREO))] : []),
    ]),
  ]
}

function opusLine(format: number, stereo: number): string {
  const wishes = `useinbandfec=1;usedtx=1;stereo=${stereo};sprop-stereo=${stereo}`
  return `a=fmtp:${format} minptime=1;maxptime=20;${wishes}`
}

function candidateLines({ address, port }: Answer): string[] {
  return [`a=candidate:1 1 udp 2113937151 ${address} ${port} typ host`, 'a=end-of-candidates']
}
