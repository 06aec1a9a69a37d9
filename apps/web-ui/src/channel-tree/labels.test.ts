// @vitest-environment jsdom
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { beforeEach, expect, test } from 'vitest'
import { getContact, upsertContact } from '../contacts/contacts.ts'
import { DEFAULT_IGNORE } from '../contacts/defaults.ts'
import { treeClientLabel } from './labels.ts'

beforeEach(() => localStorage.clear())

const robert: TreeNode = {
  id: 'u-1',
  type: 'user',
  parentId: 'ch-1',
  name: '[Admin] Robert [VIP] (lunch)',
  meta: { nickname: 'Robert', uid: 'robert=', awayMessage: 'lunch' },
}

test.each([
  { contact: { customName: 'Bob' }, label: '[Admin] [Bob] Robert [VIP] (lunch)' },
  { contact: {}, label: '[Admin] [Robert] Robert [VIP] (lunch)' },
  { contact: { customName: 'Bob', displayMode: 'custom-only' }, label: '[Admin] Bob [VIP] (lunch)' },
  {
    contact: { displayMode: 'nickname-only', ignore: { ...DEFAULT_IGNORE, awayMessage: true } },
    label: '[Admin] Robert [VIP]',
  },
] as const)('the contact $contact reads "$label"', ({ contact, label }) => {
  upsertContact('robert=', contact)
  expect(treeClientLabel(robert, getContact('robert='))).toBe(label)
})

test('whoever records says so, and a repetitive spacer fills any width', () => {
  expect(treeClientLabel({ ...robert, name: 'Robert', flags: ['recording'] })).toBe('[*AUFNAHME*] Robert')
  const spacer: TreeNode = {
    id: 'ch-2',
    type: 'channel',
    parentId: null,
    name: '-',
    flags: ['align-repetitive'],
  }
  expect(treeClientLabel(spacer)).toBe('-'.repeat(8192))
  expect(treeClientLabel({ ...spacer, name: '' })).toBe('')
})
