import { expect, test, vi } from 'vitest'
import { openTestServer } from '../testing.ts'
import { resetRtcSession } from './rtc.ts'
import { safeCandidates, withSafeCandidates } from './server-address.ts'

test('pages get to know the server where it was reached, and nobody in the own network', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const server = await openTestServer()
  const { session } = await server.enter('Ada')
  const triedAt = (address: string, type = 'host') =>
    safeCandidates(session, `1 1 udp 9 ${address} 9988 typ ${type} generation 0`).map(
      (candidate) => /^candidate:1 1 udp 9 (\S+) 9988 typ \w+$/.exec(candidate)?.[1],
    )
  const REACHED = '127.0.0.1'
  expect(triedAt(REACHED)).toEqual([REACHED])
  expect(triedAt('8.8.8.8')).toEqual([REACHED, '8.8.8.8'])
  expect(triedAt('2600::1', 'srflx')).toEqual(['2600::1'])
  for (const inside of ['192.168.0.1', '127.0.0.2', '::1', '::ffff:10.0.0.1', 'router.local', 'localhost']) {
    expect([triedAt(inside), triedAt(inside, 'srflx')]).toEqual([[REACHED], []])
  }

  const description = ['a=mid:0', 'a=candidate:1 1 udp 9 10.0.0.1 9988 typ host', 'a=sendrecv']
  const shown = (separator: string) => withSafeCandidates(session, { sdp: description.join(separator) }).sdp
  for (const separator of ['\r\n', '\n', '\r']) {
    expect(shown(separator)).toBe('a=mid:0\r\na=candidate:1 1 udp 9 127.0.0.1 9988 typ host\r\na=sendrecv')
  }
  expect(shown('\nm=video\n'.repeat(100))).toBe('')

  // A server that names thousands gets no page to try them, and the next connection begins anew.
  const tried = () =>
    Array.from({ length: 1000 }, (_, last) => triedAt(`8.8.${last >> 8}.${last & 255}`)).flat()
  expect(tried().length).toBeLessThan(40)
  expect(triedAt('2600::1')).toEqual([])
  await resetRtcSession(session)
  expect(triedAt('2600::1')).toEqual([REACHED, '2600::1'])
  await server.close()
})
