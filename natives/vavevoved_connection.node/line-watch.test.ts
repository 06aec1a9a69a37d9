import { isIPv6 } from 'node:net'
import { expect, test } from 'vitest'
import { createLineWatch, type Look } from './line-watch.ts'

const HOME = ['10.0.0.2']
const VPN = ['10.0.0.2', '10.8.0.2']
const BRIDGE = ['172.17.0.1', '10.0.0.2']
const OTHER_KIND = ['2001:db8::2']

/**
 * What happens, second by second. The last address leads to the server. It hears and is heard all the time, but for the
 * seconds named.
 */
type Story = {
  when: string
  addresses?: (second: number) => string[]
  /** The last address leads to the server, unless this names another. */
  way?: (second: number) => string
  slept?: { at: number; seconds: number }
  silentFrom?: number
  /** It hears nothing from then on, and is heard all the same. */
  unheardFrom?: number
  silentUntil?: number
  /** Until the stream comes back, too. Datagrams may have long been there. */
  streamSilentUntil?: number
  /** The first and the last second in which what the server says may be old. */
  behind?: [from: number, to: number]
  lost?: { at: number; by: string }
}

test.each<Story>([
  { when: 'nothing happens' },
  { when: 'the line is dead for ten seconds', silentFrom: 3, silentUntil: 13, behind: [5.25, 13.5] },
  {
    when: 'the stream takes longer to come back',
    silentFrom: 3,
    silentUntil: 13,
    streamSilentUntil: 18,
    behind: [5.25, 18.5],
  },
  {
    when: 'the cable is out for ten seconds',
    addresses: (second) => (second >= 3 && second < 13 ? [] : HOME),
    silentFrom: 3,
    // The stream takes a while to come back.
    silentUntil: 18,
    behind: [5.25, 18.5],
  },
  {
    when: 'the cable is out for a moment, and the system keeps its way',
    addresses: (second) => (second >= 3 && second < 6 ? [] : HOME),
    way: () => '10.0.0.2',
    silentFrom: 3,
    silentUntil: 6,
    behind: [5.25, 6.5],
  },
  {
    when: 'the cable is out for a moment, and the other kind of addresses is back first',
    addresses: (second) => (second < 3 || second >= 10 ? HOME : second < 6 ? [] : OTHER_KIND),
    silentFrom: 3,
    // The stream takes a while to come back.
    silentUntil: 20,
    behind: [5.25, 20.5],
  },
  {
    when: 'the cable is out for a moment, and the other kind is back long before, with a new private address',
    addresses: (second) =>
      second < 3 || second >= 16 ? ['2001:db8:7:0:a::1', ...HOME] : second < 6 ? [] : ['2001:db8:7:0:b::1'],
    silentFrom: 3,
    silentUntil: 16,
    behind: [5.25, 16.5],
  },
  {
    when: 'another network has only the other kind of addresses',
    addresses: (second) => (second < 3 ? HOME : OTHER_KIND),
    silentFrom: 3,
    behind: [5.25, 11],
    lost: { at: 11, by: 'network changed' },
  },
  {
    when: 'the router has only the other kind of addresses left',
    addresses: (second) => (second < 3 ? [...OTHER_KIND, ...HOME] : OTHER_KIND),
    silentFrom: 3,
    behind: [5.25, 19],
    lost: { at: 19, by: 'network changed' },
  },
  {
    when: 'a phone with only the other kind of addresses comes along, and the Wi-Fi goes',
    addresses: (second) => (second < 9 ? HOME : second < 12 ? [...OTHER_KIND, ...HOME] : OTHER_KIND),
    silentFrom: 12,
    behind: [14.25, 20],
    lost: { at: 20, by: 'network changed' },
  },
  {
    when: 'the computer gets another address',
    addresses: (second) => (second < 3 ? HOME : ['10.0.0.3']),
    silentFrom: 3,
    lost: { at: 3.25, by: 'network changed' },
  },
  {
    when: 'the old network goes long after another one has come',
    addresses: (second) => (second < 3 ? HOME : second < 20 ? VPN : ['10.8.0.2']),
    lost: { at: 20, by: 'network changed' },
  },
  {
    when: 'there is no network for a while, and then another one',
    addresses: (second) => (second < 3 ? HOME : second < 8 ? [] : ['192.168.1.5']),
    silentFrom: 3,
    behind: [5.25, 8.25],
    lost: { at: 8.25, by: 'network changed' },
  },
  { when: 'another network comes along', addresses: (second) => (second < 3 ? HOME : VPN) },
  {
    when: 'a tunnel takes over',
    addresses: (second) => (second < 3 ? HOME : VPN),
    silentFrom: 3,
    behind: [5.25, 11.25],
    lost: { at: 11.25, by: 'network changed' },
  },
  {
    when: 'a tunnel takes over, and what the server says still comes by the old way',
    addresses: (second) => (second < 3 ? HOME : VPN),
    unheardFrom: 3,
    lost: { at: 11.25, by: 'network changed' },
  },
  {
    when: 'a network for something else comes along while an answer takes ten seconds',
    addresses: (second) => (second < 3 ? HOME : BRIDGE),
    silentFrom: 3,
    silentUntil: 13,
    behind: [5.25, 13.5],
  },
  {
    when: 'the computer sleeps, and the server still knows it',
    slept: { at: 3, seconds: 20 },
    behind: [3, 3.75],
  },
  {
    when: 'the computer sleeps, and the server does not answer',
    slept: { at: 3, seconds: 50 },
    silentFrom: 3,
    behind: [3, 5.25],
    lost: { at: 5.25, by: 'lost in sleep' },
  },
])('when $when', (story) => {
  const {
    addresses = () => HOME,
    way = (second) => addresses(second).at(-1) ?? '',
    slept,
    silentFrom = Infinity,
    silentUntil = Infinity,
    lost,
    behind,
  } = story
  const { streamSilentUntil = silentUntil, unheardFrom = silentFrom } = story
  const watch = createLineWatch('10.0.0.2', { clock: 0, addresses: HOME })
  let found: Story['lost']
  const behindAt: number[] = []
  for (let second = 0.25; second < 30 && !found; second += 0.25) {
    const asleep = slept && second >= slept.at ? slept.seconds : 0
    const silentMs = (until: number) =>
      second >= silentFrom && second < until ? (second - silentFrom) * 1000 : 0
    const now = second * 1000
    const to = way(second)
    const look: Look = {
      now,
      clock: now + asleep * 1000,
      addresses: addresses(second),
      way: isIPv6(to) ? '' : to,
      otherWay: isIPv6(to) ? to : '',
      readUntil: second >= unheardFrom && second < streamSilentUntil ? unheardFrom * 1000 - 1 : now,
      streamSilentMs: silentMs(streamSilentUntil),
      silentMs: silentMs(silentUntil),
    }
    const { isLost, isSilent, isBehind } = watch.look(look)
    expect(isSilent).toBe(look.silentMs > 2000)
    if (isBehind) behindAt.push(second)
    if (isLost) found = { at: second, by: watch.causeOfEnd()! }
  }
  expect(found).toEqual(lost)
  expect(behindAt.length > 0 ? [behindAt[0], behindAt.at(-1)] : undefined).toEqual(behind)
})
