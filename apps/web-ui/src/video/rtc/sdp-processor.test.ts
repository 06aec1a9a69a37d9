import { parse } from 'sdp-transform'
import { expect, test } from 'vitest'
import { createSdpProcessor } from './sdp-processor.ts'

const describe = (...lines: string[]) =>
  ['v=0', 'o=- 1 1 IN IP4 127.0.0.1', 's=-', 't=0 0', ...lines, ''].join('\r\n')
const FINGERPRINT = 'a=fingerprint:sha-256 AB:CD'

test('an offer names the codecs by the numbers that servers know, and no repeats on streams of their own', () => {
  const sdp = createSdpProcessor()
  sdp.setStereoAudioMid(0)
  const offer = describe(
    FINGERPRINT,
    ...['m=audio 9 UDP/TLS/RTP/SAVPF 111 63', 'a=mid:0', 'a=recvonly', 'a=rtpmap:63 red/48000/2'],
    ...['m=audio 9 UDP/TLS/RTP/SAVPF 111 63', 'a=mid:1', 'a=rtcp-fb:111 transport-cc'],
    ...['m=video 9 UDP/TLS/RTP/SAVPF 96 97', 'a=mid:2', 'a=rtpmap:96 VP8/90000', 'a=rtcp-fb:96 trr-int 100'],
    ...['a=ssrc-group:FID 1111 2222', 'a=ssrc-group:SIM 1111 3333'],
    ...['a=ssrc:3333 msid:a b', 'a=ssrc:1111 cname:it', 'a=ssrc:2222 cname:it', 'a=fmtp:97 apt=96'],
  )
  const { media } = parse(sdp.processOutgoing('offer', offer))

  expect(media.map(({ payloads }) => payloads)).toEqual(['112 111', '111 112', '120 126'])
  expect(media.map(({ fingerprint }) => fingerprint?.hash)).toEqual(Array(3).fill('AB:CD'))
  const [sound, , picture] = media
  expect(sound!.direction).toBe('recvonly')
  expect(sound!.rtp[0]).toEqual({ payload: 112, codec: 'opus', rate: 48_000, encoding: 2 })
  expect(sound!.fmtp[0]!.config).toBe(
    'minptime=1;maxptime=20;useinbandfec=1;usedtx=1;stereo=1;sprop-stereo=1',
  )
  expect(picture!.rtcpFb!.slice(0, 2)).toEqual([
    { payload: 120, type: 'nack' },
    { payload: 120, type: 'nack', subtype: 'pli' },
  ])
  expect(picture!.rtcpFbTrrInt).toBeUndefined()
  expect(picture!.ssrcs?.map(({ id }) => id)).toEqual([3333, 1111])
  expect(picture!.ssrcGroups?.map(({ semantics }) => semantics)).toEqual(['SIM'])
  expect([0, '2'].map(sdp.getLocalSsrc)).toEqual([undefined, 1111])
})

test('an answer accepts nothing that the server has not offered', () => {
  const answer = describe('m=video 9 UDP/TLS/RTP/SAVPF 120', 'a=mid:0', 'a=rtpmap:120 VP8/90000')
  expect(createSdpProcessor().processOutgoing('answer', answer)).toContain('RTP/SAVPF 120\r\n')
})

test('what servers write wrongly is mended, and their streams are known by section', () => {
  const sdp = createSdpProcessor()
  const incoming = sdp.processIncoming(
    describe(
      ...['m=video 9 UDP/TLS/RTP/SAVPF 126', 'a=mid:7', 'a=fmtp:126 profile-level-id=4325407;max-fr=30', ''],
      ...['m=video 9 UDP/TLS/RTP/SAVPF 126', 'a=mid:8', 'a=fmtp:126 profile-level-id=42e01f'],
      'a=ssrc:4294967295 cname:it',
    ),
  )
  expect(incoming).not.toContain('\r\n\r\n')
  expect(incoming.match(/profile-level-id=\w+/g)).toEqual([
    'profile-level-id=4d0028',
    'profile-level-id=42e01f',
  ])
  expect([7, 8, null].map(sdp.getRemoteSsrc)).toEqual([undefined, 4_294_967_295, undefined])
})
