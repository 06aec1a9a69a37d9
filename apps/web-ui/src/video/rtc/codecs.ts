/*
 * Replaces what a parsed SDP section says of its codecs with the entries of a fixed table. One
 * table for sound and one for pictures hold payload numbers, format parameters and feedback kinds;
 * `setCodecs` rebuilds the related lists of a section from the one it is given, so that they name
 * the same payloads.
 */
import type { MediaDescription } from 'sdp-transform'

export type Codec = {
  payload: number
  codec: string
  rate: number
  channels?: number
  config?: string
  feedback: string[]
}

const OPUS = { codec: 'opus', rate: 48_000, channels: 2, feedback: ['transport-cc', 'nack', 'goog-remb'] }
const opus = (stereo: 0 | 1) =>
  `minptime=1;maxptime=20;useinbandfec=1;usedtx=1;stereo=${stereo};sprop-stereo=${stereo}`

/** Servers know each codec by these numbers. */
export const AUDIO_CODECS: readonly Codec[] = [
  { ...OPUS, payload: 111, config: opus(0) },
  { ...OPUS, payload: 112, config: opus(1) },
]

const PICTURE = { rate: 90_000, feedback: ['nack', 'nack pli', 'ccm fir', 'transport-cc'] }

export const VIDEO_CODECS: readonly Codec[] = [
  { ...PICTURE, payload: 120, codec: 'VP8' },
  {
    ...PICTURE,
    payload: 126,
    codec: 'H264',
    config: 'level-asymmetry-allowed=1;packetization-mode=1;profile-level-id=42001f;max-fr=30',
  },
]

/** Names these codecs in a section, the first one before all others, in place of those that it has. */
export function setCodecs(section: MediaDescription, codecs: readonly Codec[]): void {
  section.payloads = codecs.map(({ payload }) => payload).join(' ')
  section.rtp = codecs.map(({ payload, codec, rate, channels }) => ({
    payload,
    codec,
    rate,
    ...(channels && { encoding: channels }),
  }))
  // A codec without `config`, such as VP8, gets no entry here.
  section.fmtp = codecs.flatMap(({ payload, config }) => (config ? [{ payload, config }] : []))
  section.rtcpFb = codecs.flatMap(({ payload, feedback }) =>
    feedback.map((entry) => {
      // 'nack pli' becomes type 'nack' with subtype 'pli', while plain 'nack' gets no `subtype`
      // key.
      const [type = '', subtype] = entry.split(' ')
      return { payload, type, ...(subtype && { subtype }) }
    }),
  )
  // Old entries would still point to payload numbers that the section no longer lists.
  section.rtcpFbTrrInt = undefined
}
