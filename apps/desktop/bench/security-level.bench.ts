import { hash } from 'node:crypto'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { searchKeyOffset } from '../src/identity/level-search-thread.ts'
import { findKeyOffset } from '../src/protocol/identity/level-search.ts'
import { generateTsIdentity } from '../src/protocol/identity/ts-identity.ts'

const UNREACHABLE_LEVEL = 100
const OFFSETS = 20_000_000
const ROUNDS = 5

export default async function securityLevel() {
  const publicKeyText = generateTsIdentity(0).publicKeyBase64()
  // What the search covers, as one long text: the platform's own SHA-1 at its fastest.
  const bytesPerOffset = publicKeyText.length + String(OFFSETS).length
  const plainBytes = Buffer.alloc(200_000_000, publicKeyText)

  // Taken in turns, so that a busy moment of the machine hits both.
  const searched: number[] = []
  const plain: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    searched.push(OFFSETS / secondsOf(() => findKeyOffset(publicKeyText, UNREACHABLE_LEVEL, OFFSETS)))
    plain.push(plainBytes.length / bytesPerOffset / secondsOf(() => hash('sha1', plainBytes)))
  }
  const delay = monitorEventLoopDelay({ resolution: 1 })
  delay.enable()
  await searchKeyOffset(publicKeyText, UNREACHABLE_LEVEL, 2_000)
  delay.disable()

  return [
    { name: 'security level, offsets searched', value: Math.max(...searched) / 1e6, unit: 'million/s' },
    {
      name: "the same against one core's plain SHA-1 rate",
      value: Math.max(...searched) / Math.max(...plain),
      unit: 'times',
      aim: '0.8 or more',
    },
    { name: 'longest pause of the main thread meanwhile', value: delay.max / 1e6, unit: 'ms' },
  ]
}

function secondsOf(work: () => void): number {
  const start = performance.now()
  work()
  return (performance.now() - start) / 1000
}
