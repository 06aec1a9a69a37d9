import type { RtcSessionDescription } from '@brondal/shared/video/records.ts'
import { type MediaDescription, parse, type SessionDescription, write } from 'sdp-transform'
import { AUDIO_CODECS, type Codec, setCodecs, VIDEO_CODECS } from './codecs.ts'

type SectionId = string | number | null | undefined

/** Rewrites the descriptions that pass between the page and its server, and knows the SSRC of each section. */
export type SdpProcessor = ReturnType<typeof createSdpProcessor>

export function createSdpProcessor() {
  let remoteSsrcByMid = new Map<string, number>()
  let localSsrcByMid = new Map<string, number>()
  let stereoAudioMid: string | null = null

  return {
    processIncoming(sdp: string): string {
      const description = parse(withoutFaults(sdp))
      remoteSsrcByMid = ssrcsOf(description)
      return write(description)
    },

    processOutgoing(mode: RtcSessionDescription['mode'], sdp: string): string {
      const description = parse(sdp)
      for (const section of description.media) {
        if (description.fingerprint) section.fingerprint = description.fingerprint
        dropRetransmissions(section)
      }
      localSsrcByMid = ssrcsOf(description)
      for (const section of description.media) {
        const codecs = codecsFor(section)
        // Chromium takes no answer with more than the server has offered.
        const offered = wordsOf(section.payloads).map(Number)
        const known = codecs.filter(({ payload }) => mode === 'offer' || offered.includes(payload))
        if (known.length > 0) setCodecs(section, known)
      }
      return write(description)
    },

    getRemoteSsrc: (mid: SectionId) => remoteSsrcByMid.get(String(mid)),
    getLocalSsrc: (mid: SectionId) => localSsrcByMid.get(String(mid)),

    /** The one section for sound that prefers stereo. */
    setStereoAudioMid(mid: SectionId) {
      stereoAudioMid = mid === null || mid === undefined ? null : String(mid)
    },
  }

  function codecsFor({ type, mid }: MediaDescription): readonly Codec[] {
    if (type === 'video') return VIDEO_CODECS
    if (type !== 'audio') return []
    return mid !== undefined && String(mid) === stereoAudioMid ? AUDIO_CODECS.toReversed() : AUDIO_CODECS
  }
}

/** A single number is read as such, whatever its type says. */
const wordsOf = (list: string | undefined): string[] => String(list).split(' ')

/** Some servers leave lines empty, and write the H.264 profile 42001f as a decimal number. */
const withoutFaults = (sdp: string): string =>
  sdp
    .split(/\r?\n/)
    .filter((line) => line !== '')
    .join('\r\n')
    .replaceAll('profile-level-id=4325407', 'profile-level-id=4d0028')

/** Servers repeat lost packets under the same SSRC. */
function dropRetransmissions(section: MediaDescription): void {
  const isPair = ({ semantics }: { semantics: string }) => semantics === 'FID'
  const repeats = new Set(
    section.ssrcGroups?.filter(isPair).flatMap(({ ssrcs }) => wordsOf(ssrcs).slice(1).map(Number)),
  )
  if (repeats.size === 0) return
  section.ssrcs = section.ssrcs?.filter(({ id }) => !repeats.has(Number(id)))
  section.ssrcGroups = section.ssrcGroups?.filter((group) => !isPair(group))
}

function ssrcsOf({ media }: SessionDescription): Map<string, number> {
  const known = new Map<string, number>()
  for (const { mid, ssrcs = [] } of media) {
    const named = ssrcs.find(({ attribute }) => attribute === 'cname') ?? ssrcs[0]
    if (mid !== undefined && named) known.set(String(mid), Number(named.id) >>> 0)
  }
  return known
}
