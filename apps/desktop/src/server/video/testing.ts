/** The numbers under which the page of `OFFER` sends. */
export const SSRCS = { camera: 11, screen: 12 }

/** As a page describes itself that can send a camera and a screen. Nobody needs to connect to it. */
export const OFFER = [
  'v=0',
  `a=fingerprint:sha-256 ${Array(32).fill('AB').join(':')}`,
  'a=ice-ufrag:name',
  `a=ice-pwd:${'p'.repeat(24)}`,
  ...Object.values(SSRCS).flatMap((ssrc) => [
    'm=video 9 UDP/TLS/RTP/SAVPF 120',
    `a=mid:${ssrc}`,
    'a=sendrecv',
    `a=ssrc:${ssrc} cname:page`,
  ]),
].join('\n')
