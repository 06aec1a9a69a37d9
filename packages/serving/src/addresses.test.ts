import { expect, test } from 'vitest'
import { networkOf } from './addresses.ts'

test.each([
  { address: '192.0.2.7', network: '192.0.2.7' },
  { address: '2001:db8:1:2:aaaa:bbbb:cccc:dddd', network: '2001:db8:1:2' },
  { address: '2001:db8:1:2::5', network: '2001:db8:1:2' },
  { address: '2001:db8::5', network: '2001:db8:0:0' },
  { address: 'fe80::1:2:3:4:5%eth0', network: 'fe80:0:0:1' },
  { address: '::1', network: '0:0:0:0' },
])('$address counts as $network', ({ address, network }) => {
  expect(networkOf(address)).toBe(network)
})
