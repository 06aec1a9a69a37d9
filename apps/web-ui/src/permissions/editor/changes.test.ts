/*
 * Checks how one change turns a known permission, or none, into the next one, and which
 * permissions each tab leaves out.
 */
import { expect, test } from 'vitest'
import { changedPermission, type PermissionChange, type PermissionMode } from './changes.ts'
import { isSenselessPermission } from './senseless.ts'

const value = { name: 'i_kick', value: 50, negated: true, skip: false }
/**
 * What remains of a permission when its value is removed and its grant stays.
 */
const grantOnly = { name: 'i_kick', value: 0, negated: false, skip: false, granted: 75 }

// Without `known` the subject does not have the permission yet. Removing in one mode keeps the
// other half: value 50 with grant 75 becomes the bare grant in 'value' mode and the bare value in
// 'grant' mode.
test.each<{
  known?: typeof value
  mode?: PermissionMode
  change: PermissionChange
  becomes: object | undefined
}>([
  { change: {}, becomes: { value: 0, negated: false, skip: false } },
  { known: value, change: { skip: true }, becomes: { ...value, skip: true } },
  { known: grantOnly, change: { value: 3 }, becomes: { ...grantOnly, value: 3 } },
  { mode: 'grant', change: { granted: 10 }, becomes: { value: 0, negated: false, skip: false, granted: 10 } },
  { known: value, mode: 'grant', change: { granted: 10 }, becomes: { ...value, granted: 10 } },
  { known: value, change: { remove: true }, becomes: undefined },
  { known: { ...value, ...{ granted: 75 } }, change: { remove: true }, becomes: grantOnly },
  { known: { ...value, ...{ granted: 75 } }, mode: 'grant', change: { remove: true }, becomes: value },
  { mode: 'grant', change: { remove: true }, becomes: undefined },
])('$known with $change becomes $becomes', ({ known, mode = 'value', change, becomes }) => {
  expect(changedPermission('i_kick', mode, change, known)).toEqual(becomes && { name: 'i_kick', ...becomes })
})

test('a flag that is given for the first time is on', () => {
  // An empty change on an unknown permission falls through to the default, which is 1 for names
  // with `b_` and 0 for others such as `i_kick`.
  expect(changedPermission('b_kick', 'value', {}, undefined)).toMatchObject({ value: 1 })
})

test('each tab leaves out what does nothing there', () => {
  const names = [
    'b_channel_group_inheritance_end',
    'b_serverinstance_modify_settings',
    'b_virtualserver_channel_permission_list',
    'i_channel_join_power',
    'i_channel_needed_join_power',
  ]
  // Gives one digit per name in the order above, 1 for kept. So '00101' means that the channel tab
  // keeps only the third and the fifth name.
  const kept = (tab: Parameters<typeof isSenselessPermission>[1]) =>
    names.map((name) => Number(!isSenselessPermission(name, tab))).join('')
  expect([kept('groups-server'), kept('groups-channel'), kept('channel'), kept('client')]).toEqual([
    '01111',
    '10111',
    '00101',
    '11111',
  ])
})
