import type { SrvRecord } from 'node:dns'
import { Resolver } from 'node:dns/promises'
import { answerWithin } from './time-limit.ts'

/** The records of a name, or nothing when it has none or nobody answers in time. */
export async function resolveSrvWithTimeout(
  name: string,
  signal: AbortSignal | undefined,
  limitMs: number,
  dns = new Resolver(),
): Promise<SrvRecord[] | undefined> {
  const records = await answerWithin(limitMs, signal, (ending) => {
    ending.addEventListener('abort', () => dns.cancel())
    return dns.resolveSrv(name)
  })
  const offered = records?.filter(isOffered)
  return offered?.length ? offered : undefined
}

/**
 * The records in the order to try them: by priority, and within one priority drawn by weight, so that servers
 * share their visitors. `random` gives a number from 0 up to 1.
 */
export function orderSrvRecords(records: SrvRecord[], random = Math.random): SrvRecord[] {
  const priorities = [...new Set(records.map(({ priority }) => priority))].sort((a, b) => a - b)
  return priorities.flatMap((priority) =>
    drawByWeight(
      records.filter((record) => record.priority === priority),
      random,
    ),
  )
}

function drawByWeight(records: SrvRecord[], random: () => number): SrvRecord[] {
  const pool = [...records]
  const drawn: SrvRecord[] = []
  while (pool.length > 0) {
    const total = pool.reduce((sum, record) => sum + weightOf(record), 0)
    const target = random() * (total || pool.length)
    let sum = 0
    const index = pool.findIndex((record) => {
      sum += total ? weightOf(record) : 1
      return sum > target
    })
    drawn.push(...pool.splice(index, 1))
  }
  return drawn
}

const weightOf = ({ weight }: SrvRecord) => Math.max(weight, 0)

/** A record without a target says that the service is not offered there. */
const isOffered = ({ name }: SrvRecord) => name !== '' && name !== '.'
