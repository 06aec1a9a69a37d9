// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { migrateStorageKeys } from './migrate-keys.ts'
import { onOpenRequest, requestOpen } from './open-request.ts'

const renamed = { 'old.name': 'new.name', 'old.away': 'new.away' }
beforeEach(() => localStorage.clear())

test('renamed keys keep their values, and newer values win', () => {
  // An empty string is a value as well: the migration has to tell it from a missing key, for which
  // getItem gives null.
  localStorage.setItem('old.name', '')
  localStorage.setItem('old.away', 'former')
  localStorage.setItem('new.away', 'current')
  localStorage.setItem('other', 'untouched')
  // Only `old.name` counts as moved. `old.away` goes without being counted, because `new.away`
  // already holds a value.
  expect(migrateStorageKeys(localStorage, renamed)).toBe(1)
  expect({ ...localStorage }).toEqual({ 'new.name': '', 'new.away': 'current', other: 'untouched' })
  expect(migrateStorageKeys(localStorage, renamed)).toBe(0)
})

test('a full storage does not cost the value', () => {
  localStorage.setItem('old.name', 'Aylin')
  // The spy comes after the old value is stored, so only the migration's own write throws.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(migrateStorageKeys(localStorage, renamed)).toBe(0)
  full.mockRestore()
  expect({ ...localStorage }).toEqual({ 'old.name': 'Aylin' })
})

test('a request to open reaches this window and the others', () => {
  const contacts = { key: 'brondal.requestOpenContacts', event: 'brondal-open-contacts' }
  const opened = vi.fn()
  const stop = onOpenRequest(contacts, opened)
  requestOpen(contacts, '{"at":1}')
  const newValue = localStorage.getItem(contacts.key)
  // Browsers fire `storage` only in the other windows, so the test plays one of those by hand.
  window.dispatchEvent(new StorageEvent('storage', { key: contacts.key, newValue }))
  stop()
  requestOpen(contacts)
  // The own window's call has no argument, the other's has the stored text, and nothing follows
  // `stop()`.
  expect(opened.mock.calls).toEqual([[], ['{"at":1}']])
})
