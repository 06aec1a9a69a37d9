/*
 * Checks, with a mocked DNS that answers only when told to, that look-ups are limited and shared
 * between callers.
 */
import { lookup } from 'node:dns/promises'
import { expect, test, vi } from 'vitest'
import { HostAddresses } from './host-addresses.ts'

vi.mock('node:dns/promises')

test('hosts whose DNS is silent leave room for everybody else, and are asked for once', async () => {
  const answers: (() => void)[] = []
  vi.mocked(lookup as (host: string) => Promise<unknown>).mockImplementation(
    (host) => new Promise((resolve) => answers.push(() => resolve({ address: `10.0.0.${host.length}` }))),
  )
  const addresses = new HostAddresses()
  const hosts = ['a', 'bb', 'ccc', '10.0.0.9']
  const lookedUp = Promise.all([addresses.lookUp(hosts), addresses.lookUp(hosts)])
  // Three names need a look-up, but only two run at once. The second call finds them all noted and
  // asks for none.
  expect(lookup).toHaveBeenCalledTimes(2)
  // The third answer joins this array while the loop runs, and the loop still reaches it.
  for (const answer of answers) {
    answer()
    await new Promise(setImmediate)
  }
  await lookedUp
  expect(lookup).toHaveBeenCalledTimes(3)
  expect(hosts.map((host) => addresses.get(host))).toEqual(['10.0.0.1', '10.0.0.2', '10.0.0.3', undefined])
  addresses.distrust('a')
  expect(addresses.get('a')).toBeUndefined()
})
