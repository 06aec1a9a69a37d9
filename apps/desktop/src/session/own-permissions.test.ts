import { expect, test } from 'vitest'
import { openTestSession } from './test-session.ts'

test('the own client may do what the server grants, whenever the names arrive', () => {
  const { service } = openTestSession('Ada')
  const may = (...wanted: [name: string, required?: number]) => service.hasNeededPermission(...wanted)
  service.captureNeededPermissions({ permid: '1', permvalue: '50' })
  service.captureNeededPermissions({ permid: '2', permsid: 'i_other', permvalue: '-1' })
  expect([may('i_kick', 50), may('i_other', 999), may('b_untold')]).toEqual([false, true, false])
  service.capturePermissionCatalogRow({ permid: '1', permname: 'i_kick' })
  expect([may('i_kick', 50), may('i_kick', 51)]).toEqual([true, false])
  service.captureNeededPermissions({ permid: '1', permvalue: '0' })
  expect(may('i_kick')).toBe(false)
})
