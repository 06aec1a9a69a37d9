import { expect, test } from 'vitest'
import { resolvePluginConnectionTarget } from './connection-target.ts'

const tabs = [
  { id: 'a', address: 'home.example', label: 'Home' },
  { id: 'b', address: 'work.example', label: 'b2' },
  { id: 'b2', address: 'work.example', label: '' },
]
const found = (connectionId: string) => ({ ok: true, connectionId })
const failed = (reason: string) => ({ ok: false, reason })

test.each([
  { target: undefined, active: 'b', result: found('b') },
  { target: '  ', active: null, result: failed('none') },
  { target: '', active: 'closed', result: failed('none') },
  { target: ' Home ', active: 'b', result: found('a') },
  { target: 'home', active: 'b', result: failed('missing') },
  { target: 'work.example', active: 'b', result: failed('ambiguous') },
  // An id wins over a label.
  { target: 'b2', active: 'a', result: found('b2') },
])('a plugin that names "$target" while $active is active', ({ target, active, result }) => {
  expect(resolvePluginConnectionTarget(target, active, tabs)).toEqual(result)
})
