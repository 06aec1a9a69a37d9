import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTestSession } from '../testing.ts'

const admins = { sgid: '6', name: 'Admins', iconid: '300', sortid: '2', namemode: '1' }
const guests = { sgid: '8', name: 'Guests', iconid: '301', sortid: '2' }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Somebody in view belongs to both groups, and to one that the server has not told of. */
function connectedSession() {
  const session = createTestSession()
  const { model, hear } = session
  hear('notifyserverupdated', { virtualserver_unique_identifier: 'home=' })
  hear('notifyservergrouplist', admins, guests)
  hear('channellist', { cid: '1' })
  hear('notifycliententerview', { clid: '5', ctid: '1', client_servergroups: '6,7,8' })
  hear('channellistfinished')
  model.state = 'connected'
  return session
}

test.each([
  { row: admins, isDrawn: false, isTold: false },
  { row: { ...admins, savedb: '1', type: '0' }, isDrawn: false, isTold: false },
  { row: { ...admins, name: 'Captains' }, isDrawn: true, isTold: false },
  { row: { ...admins, sortid: '3' }, isDrawn: true, isTold: true },
  { row: { ...admins, name: '' }, isDrawn: false, isTold: false },
  { row: { ...admins, sgid: '7' }, isDrawn: true, isTold: false },
])('a group that comes as $row changes what people see: $isDrawn', ({ row, isDrawn, isTold }) => {
  const { model, hear, sent } = connectedSession()
  const { tree } = model
  hear('servergrouplist', row)
  vi.advanceTimersByTime(200)
  expect(model.tree !== tree).toBe(isDrawn)
  expect(sent('permissions.groupsChanged')).toEqual(
    isTold ? [{ target: 'server', reason: 'update', groupId: 6 }] : [],
  )
})

test('an edit of a group shows at once, within its limits', () => {
  const { service, model, hear } = connectedSession()
  hear('notifychannelgrouplist', { cgid: '6', name: 'Guests' })
  service.applyGroupNameMode('server', 6, 7.9)
  service.applyGroupSortId('server', 6, 4.2)
  service.applyGroupIconId('server', 6, -1)
  service.applyGroupNameMode('channel', 6, -3)
  service.applyGroupNameMode('channel', 9, 1)
  expect(model.serverGroups.get(6)).toMatchObject({ nameMode: 2, sortId: 4, iconId: 4294967295 })
  expect([...model.channelGroups]).toMatchObject([[6, { name: 'Guests', nameMode: 0 }]])
})

test('a group that somebody has deleted is gone when the next list has come to its end', () => {
  const { model, hear, sent } = createTestSession()
  const list = (...ids: number[]) =>
    hear('notifyservergrouplist', ...ids.map((id) => ({ sgid: String(id), name: 'G' })))
  list(6, 7, 8)
  list(6)
  vi.advanceTimersByTime(500)
  list(8, 9)
  expect([...model.serverGroups.keys()]).toEqual([6, 7, 8, 9])
  vi.advanceTimersByTime(1_000)
  expect([...model.serverGroups.keys()]).toEqual([6, 8, 9])
  expect(sent('permissions.groupsChanged')).toContainEqual({ target: 'server', reason: 'delete' })
})

test('a group with an endless name does not fill the rows of all who are in it', () => {
  const { model, hear } = connectedSession()
  hear('notifyservergrouplist', { ...admins, name: 'x'.repeat(60_000) })
  vi.advanceTimersByTime(200)
  expect(JSON.stringify(model.tree).length).toBeLessThan(5_000)
})
