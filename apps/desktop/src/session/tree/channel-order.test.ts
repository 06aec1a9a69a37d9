/*
 * Checks the order of siblings on short texts in place of real channels, with whole and broken
 * chains.
 */
import { expect, test } from 'vitest'
import type { ChannelEntry } from '../model/model.ts'
import { orderChannels } from './channel-order.ts'

/** 'B<A' is the channel B that stands directly after A; X is nobody's id. */
function siblings(text: string): ChannelEntry[] {
  // The letter's code is the id, so A is 65. Without a '<' the order is 0, which claims the first
  // place.
  const idOf = (name = '') => (name ? BigInt(name.charCodeAt(0)) : 0n)
  return text.split(' ').map((entry) => {
    const [name = '', after] = entry.split('<')
    return { id: idOf(name), order: idOf(after), name } as ChannelEntry
  })
}

// When B and C both follow A, the later C stands closer to A, and D stays behind its B: 'ACBD'.
test.each([
  { when: 'the list comes in any order', given: 'C<B A D<X E<D B<A', shown: 'ABCDE' },
  { when: 'two follow the same one', given: 'A B<A C<A D<B', shown: 'ACBD' },
  { when: 'two are said to be first', given: 'B A C<B', shown: 'BCA' },
  { when: 'none is first', given: 'B<A A<X', shown: 'AB' },
  { when: 'some only follow each other', given: 'C<B B<C A', shown: 'ACB' },
  { when: 'one follows itself', given: 'B<B A', shown: 'AB' },
])('siblings when $when', ({ given, shown }) => {
  expect(
    orderChannels(siblings(given))
      .map(({ name }) => name)
      .join(''),
  ).toBe(shown)
})

// The whole chain arrives backwards. A function that called itself for every follower could run
// out of stack here.
test('a chain of many thousands is no matter', () => {
  const many = Array.from({ length: 20_000 }, (_, index) => ({ id: BigInt(index + 1), order: BigInt(index) }))
  expect(orderChannels(many.toReversed() as ChannelEntry[])).toEqual(many)
})
