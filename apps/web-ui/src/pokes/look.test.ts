import { expect, test } from 'vitest'
import { pokeAvatarTone, pokeInitials } from './look.ts'

test.each([
  { name: 'anna', initials: 'AN' },
  { name: ' anna  maria lopez', initials: 'AM' },
  { name: 'é', initials: 'É' },
  { name: '🎲 Bob', initials: '🎲B' },
  { name: 'Bob', initials: 'BO', tone: 198 },
  { name: 'abc', initials: 'AB', tone: 178 },
  { name: '', initials: '?', tone: 95 },
  // Its hash is the smallest of all numbers that it can be.
  { name: 'polygenelubricants', initials: 'PO', tone: 48 },
])('"$name" is known by $initials', ({ name, initials, tone = pokeAvatarTone(name) }) => {
  expect([pokeInitials(name), pokeAvatarTone(name)]).toEqual([initials, tone])
})
