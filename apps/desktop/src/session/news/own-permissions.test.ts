import { expect, test } from 'vitest'
import { createTestSession } from '../testing.ts'

test('the own client may do what the server grants, whenever the names arrive', () => {
  const { service, hear } = createTestSession()
  const may = (...wanted: [name: string, required?: number]) => service.hasNeededPermission(...wanted)
  hear('notifyclientneededpermissions', { permid: '1', permvalue: '50' })
  hear('notifyclientneededpermissions', { permid: '2', permsid: 'i_other', permvalue: '-1' })
  expect([may('i_kick', 50), may('i_other', 999), may('b_untold')]).toEqual([false, true, false])
  hear('notifypermissionlist', { permid: '1', permname: 'i_kick' })
  expect([may('i_kick', 50), may('i_kick', 51)]).toEqual([true, false])
  hear('notifyclientneededpermissions', { permid: '1', permvalue: '0' })
  expect(may('i_kick')).toBe(false)
})
