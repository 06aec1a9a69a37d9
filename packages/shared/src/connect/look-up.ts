import { lookup, Resolver } from 'node:dns/promises'
import { isIP } from 'node:net'
import { isPublicName } from './public-name.ts'

/** For each of two tries. */
const ANSWERS_WITHIN_MS = 2_000
const MOST_ADDRESSES = 8

/**
 * The addresses of a host that a stranger has named. The system looks up two names at a time, and those whose servers are
 * silent would hold up every connect. So it gets only what stands in no name server, where the way may lead inside.
 */
export async function addressesOf(host: string, mayBeInner: boolean): Promise<string[]> {
  if (isIP(host)) return [host]
  const found = isPublicName(host) ? await askNameServers(host) : []
  if (found.length > 0 || !mayBeInner) return found
  return (await lookup(host, { all: true })).map(({ address }) => address)
}

async function askNameServers(host: string): Promise<string[]> {
  // A new one each time: the computer may be in another network by now.
  const names = new Resolver({ timeout: ANSWERS_WITHIN_MS, tries: 2 })
  const answers = await Promise.allSettled([names.resolve4(host), names.resolve6(host)])
  const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
  return found.slice(0, MOST_ADDRESSES)
}
