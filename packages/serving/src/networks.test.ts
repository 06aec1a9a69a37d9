import { expect, test } from 'vitest'
import { createNetworkBudgets, networksOf } from './networks.ts'

test.each([
  { address: '192.0.2.7', networks: ['192.0.2.7'] },
  { address: '2001:db8:1:2ff:aaaa:bbbb:cccc:dddd', networks: ['2001:db8:1:200', '2001:db8:1'] },
  { address: '2001:db8:1:2::5', networks: ['2001:db8:1:0', '2001:db8:1'] },
  { address: '2001:0DB8::5', networks: ['2001:db8:0:0', '2001:db8:0'] },
  { address: 'fe80::1:2:3:4:5%eth0', networks: ['fe80:0:0:0', 'fe80:0:0'] },
  { address: '::1', networks: ['0:0:0:0', '0:0:0'] },
  // What older servers have kept.
  { address: '2001:db8:1:2ff', networks: ['2001:db8:1:200', '2001:db8:1'] },
  { address: 'uniqueId+of/a=', networks: ['uniqueId+of/a='] },
])('$address counts as $networks', ({ address, networks }) => {
  expect(networksOf(address).map(({ name }) => name)).toEqual(networks)
})

test('a line has one budget, however many addresses it has, and a street a few', () => {
  const budgetOf = createNetworkBudgets(10, 0)
  const spend = (addressAt: (count: number) => string) =>
    Array.from({ length: 1000 }, (_, count) => budgetOf(addressAt(count)).spend()).filter(Boolean).length
  const group = (count: number) => (count % 256).toString(16).padStart(2, '0')
  expect(spend((count) => `2001:db8:1:2${group(count)}::${count}`)).toBe(10)
  expect(spend((count) => `2001:db8:1:${group(count)}00::1`)).toBe(20)
  expect(spend((count) => `2001:db8:2:${group(count)}00::1`)).toBe(30)
  expect(spend((count) => `192.0.2.${count % 5}`)).toBe(50)
})
