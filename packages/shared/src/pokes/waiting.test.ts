import { expect, test } from 'vitest'
import type { PokeReceived } from './records.ts'
import { withPoke } from './waiting.ts'

test('whoever goes on poking hides nobody else’s poke, and the newest comes first', () => {
  const from = (invokerUid: string, message: string) => ({ invokerUid, message }) as PokeReceived
  let pokes = withPoke([], from('Bert', 'Dinner'))
  for (let count = 1; count <= 60; count += 1) pokes = withPoke(pokes, from('Eve', `${count}`))
  expect([pokes[0], pokes.at(-1)].map((poke) => poke!.message)).toEqual(['60', 'Dinner'])
})
