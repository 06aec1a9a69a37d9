/*
 * Runs the group part of a session on a test core with a fake clock. Rows go in through
 * captureGroupName, and the tests look at the model, the requested tree rebuilds and the
 * broadcasts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestCore } from '../testing.ts'
import { createGroups } from './groups.ts'

const admins = { sgid: '6', name: 'Admins', iconid: '300', sortid: '2', namemode: '1' }

// Each stored row starts a timer of one second, which the tests move by hand.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function connectedSession() {
  const core = createTestCore({ requestTreeRebuild: vi.fn() })
  Object.assign(core.service, createGroups(core))
  core.model.state = 'connected'
  core.service.captureGroupName('notifyservergrouplist', admins)
  // The first capture has asked for a rebuild itself. Forgetting it leaves the count to the row
  // under test.
  vi.mocked(core.service.requestTreeRebuild).mockClear()
  return core
}

// A rebuild needs a change in name, order, icon or name mode, so savedb and type alone do not
// cause one. A broadcast needs a new order of a group that was known before, which is why group 7
// is drawn but not told.
test.each([
  { row: admins, isDrawn: false, isTold: false },
  { row: { ...admins, savedb: '1', type: '0' }, isDrawn: false, isTold: false },
  { row: { ...admins, name: 'Captains' }, isDrawn: true, isTold: false },
  { row: { ...admins, sortid: '3' }, isDrawn: true, isTold: true },
  { row: { ...admins, name: '' }, isDrawn: false, isTold: false },
  { row: { ...admins, sgid: '7' }, isDrawn: true, isTold: false },
])('a group that comes as $row changes what people see: $isDrawn', ({ row, isDrawn, isTold }) => {
  const { service, sent } = connectedSession()
  service.captureGroupName('servergrouplist', row)
  expect(vi.mocked(service.requestTreeRebuild).mock.calls).toHaveLength(isDrawn ? 1 : 0)
  expect(sent('permissions.groupsChanged')).toEqual(
    isTold ? [{ target: 'server', reason: 'update', groupId: 6 }] : [],
  )
})

// 7.9 is cut to 7 and held at 2, -3 is held at 0, and -1 becomes the unsigned 4294967295. Channel
// group 9 is unknown, and the edit must not create it.
test('an edit of a group shows at once, within its limits', () => {
  const { service, model } = connectedSession()
  service.captureGroupName('notifychannelgrouplist', { cgid: '6', name: 'Guests' })
  service.applyGroupNameMode('server', 6, 7.9)
  service.applyGroupSortId('server', 6, 4.2)
  service.applyGroupIconId('server', 6, -1)
  service.applyGroupNameMode('channel', 6, -3)
  service.applyGroupNameMode('channel', 9, 1)
  expect(model.serverGroups.get(6)).toMatchObject({ nameMode: 2, sortId: 4, iconId: 4294967295 })
  expect([...model.channelGroups]).toMatchObject([[6, { name: 'Guests', nameMode: 0 }]])
})

test('a group that somebody has deleted is gone when the next list has come to its end', () => {
  const { service, model, sent } = connectedSession()
  const list = (...ids: number[]) => {
    for (const id of ids) service.captureGroupName('notifyservergrouplist', { sgid: String(id), name: 'G' })
  }
  // These lists follow without a pause. The second 6 starts a new list, which 8 and 9 join half a
  // second later, so it ends up naming 6, 8 and 9.
  list(6, 7, 8)
  list(6)
  vi.advanceTimersByTime(500)
  list(8, 9)
  // Group 7 stays until a full second has passed without another row.
  expect([...model.serverGroups.keys()]).toEqual([6, 7, 8, 9])
  vi.advanceTimersByTime(1_000)
  expect([...model.serverGroups.keys()]).toEqual([6, 8, 9])
  expect(sent('permissions.groupsChanged')).toContainEqual({ target: 'server', reason: 'delete' })
})
