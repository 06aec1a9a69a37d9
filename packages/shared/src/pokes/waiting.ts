import { makeRoom } from '../make-room.ts'
import type { PokeReceived } from './records.ts'

const MOST_POKES = 50

/** Those that wait to be read, newest first, with one more. Whoever goes on poking hides nobody else's. */
export function withPoke(pokes: readonly PokeReceived[], poke: PokeReceived): PokeReceived[] {
  const oldestFirst = [poke, ...pokes].reverse()
  return makeRoom(oldestFirst, MOST_POKES, ({ invokerUid, invokerId }) => invokerUid ?? invokerId).reverse()
}
