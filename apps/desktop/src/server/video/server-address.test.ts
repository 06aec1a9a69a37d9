import { expect, test, vi } from 'vitest'
import { openTestServer } from '../testing.ts'
import { sendRtcDescription } from './rtc.ts'
import { withReachedAddress } from './server-address.ts'
import { OFFER } from './testing.ts'

test('a server behind a router is reached for pictures as it is for all else', async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  const server = await openTestServer()
  const { session } = await server.enter('Ada')
  await sendRtcDescription(session, { mode: 'offer', sdp: OFFER })
  const reached = (address: string) =>
    withReachedAddress(session, { sdp: `a=candidate:1 1 udp 9 ${address} 9988 typ host\r\n` }).sdp!
  expect(reached('192.168.0.2')).toMatch(
    /^a=candidate:\S+ 1 udp \d+ 127\.0\.0\.1 9988 typ host\r\n.* 192\.168\.0\.2 9988/,
  )
  expect(reached('127.0.0.1').match(/candidate/g)).toHaveLength(1)
  await server.close()
})
