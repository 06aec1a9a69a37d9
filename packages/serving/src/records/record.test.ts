import { expect, test, vi } from 'vitest'
import { listen, record, withPassing } from './record.ts'

const newPerson = () =>
  withPassing(
    record({
      name: 'Ada',
      groups: new Set([1]),
      rights: new Map([['talk', { value: 1 }]]),
      rightsIn: new Map([[7, new Map([['talk', 1]])]]),
      traffic: { month: 1 },
      words: ['hello'],
    }),
    { clients: new Set<string>() },
  )
type Person = ReturnType<typeof newPerson>

test.each<{ change: string; make: (person: Person) => unknown; times?: number }>([
  { change: 'a new name', make: (person) => Object.assign(person, { name: 'Eve' }) },
  { change: 'the same name', make: (person) => Object.assign(person, { name: 'Ada' }), times: 0 },
  { change: 'a group more', make: (person) => person.groups.add(2) },
  { change: 'a group that was never there', make: (person) => person.groups.delete(9), times: 0 },
  { change: 'another right', make: (person) => person.rights.set('talk', { value: 2 }) },
  { change: 'a right deep inside', make: (person) => person.rightsIn.get(7)!.delete('talk') },
  { change: 'a client more', make: (person) => person.clients.add('phone'), times: 0 },
  {
    change: 'a set that is filled later',
    make(person) {
      const groups = new Set([3])
      person.groups = groups
      groups.add(4)
    },
    times: 2,
  },
  {
    change: 'the groups of somebody else, who gets another one',
    make(person) {
      const other = newPerson()
      person.groups = other.groups
      other.groups.add(5)
      expect([...person.groups]).toEqual([1])
    },
    times: 1,
  },
])('a record tells of $change: $times', ({ make, times = 1 }) => {
  const person = newPerson()
  const heard = vi.fn()
  listen(person, heard)
  make(person)
  expect(heard).toHaveBeenCalledTimes(times)
})

test('what nobody would save cannot be changed', () => {
  const person = newPerson()
  expect(() => Object.assign(person.traffic, { month: 2 })).toThrow(TypeError)
  expect(() => person.words.push('bye')).toThrow(TypeError)
  expect(() => Object.assign(person, { timer: setTimeout(() => {}) })).toThrow('passing')
  const people = new Map<string, { groups: Set<number> }>()
  listen(people, () => {})
  people.set('Bob', { groups: new Set() })
  expect(() => people.get('Bob')!.groups.add(1)).toThrow('record')
})
