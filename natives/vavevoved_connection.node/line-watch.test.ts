import { expect, test } from 'vitest'
import { createLineWatch, type Look } from './line-watch.ts'

const HOME = ['10.0.0.2']
const VPN = ['10.0.0.2', '10.8.0.2']

/** What happens, second by second. The server is heard all the time, but for the seconds named. */
type Story = {
  when: string
  addresses?: (second: number) => string[]
  slept?: { at: number; seconds: number }
  silentFrom?: number
  silentUntil?: number
  lost?: { at: number; by: string }
}

test.each<Story>([
  { when: 'nothing happens' },
  { when: 'the line is dead for ten seconds', silentFrom: 3, silentUntil: 13 },
  {
    when: 'the cable is out for ten seconds',
    addresses: (second) => (second >= 3 && second < 13 ? [] : HOME),
    silentFrom: 3,
    // The stream takes a while to come back.
    silentUntil: 18,
  },
  {
    when: 'the computer gets another address',
    addresses: (second) => (second < 3 ? HOME : ['10.0.0.3']),
    silentFrom: 3,
    lost: { at: 3.25, by: 'network changed' },
  },
  {
    when: 'there is no network for a while, and then another one',
    addresses: (second) => (second < 3 ? HOME : second < 8 ? [] : ['192.168.1.5']),
    silentFrom: 3,
    lost: { at: 8.25, by: 'network changed' },
  },
  { when: 'another network comes along', addresses: (second) => (second < 3 ? HOME : VPN) },
  {
    when: 'a tunnel takes over',
    addresses: (second) => (second < 3 ? HOME : VPN),
    silentFrom: 3,
    lost: { at: 5.25, by: 'network changed' },
  },
  { when: 'the computer sleeps, and the server still knows it', slept: { at: 3, seconds: 20 } },
  {
    when: 'the computer sleeps, and the server does not answer',
    slept: { at: 3, seconds: 50 },
    silentFrom: 3,
    lost: { at: 5.25, by: 'lost in sleep' },
  },
])('when $when', ({ addresses = () => HOME, slept, silentFrom = Infinity, silentUntil = Infinity, lost }) => {
  const watch = createLineWatch('10.0.0.2', { clock: 0, addresses: HOME })
  let found: Story['lost']
  for (let second = 0.25; second < 30 && !found; second += 0.25) {
    const asleep = slept && second >= slept.at ? slept.seconds : 0
    const isSilent = second >= silentFrom && second < silentUntil
    const silentMs = isSilent ? (second - silentFrom) * 1000 : 0
    const now = second * 1000
    const look: Look = {
      now,
      clock: now + asleep * 1000,
      addresses: addresses(second),
      streamSilentMs: silentMs,
      silentMs,
    }
    const { isLost, isSilent: seemsSilent } = watch.look(look)
    expect(seemsSilent).toBe(silentMs > 2000)
    if (isLost) found = { at: second, by: watch.causeOfEnd(now)! }
  }
  expect(found).toEqual(lost)
})
