import { expect, test } from 'vitest'
import {
  normalizePrivateChatChannelId,
  parsePmClid,
  parsePmUid,
  pmChannelIdFromUid,
} from './conversation-id.ts'

const known = new Map([
  [42, ' abc+/= '],
  [43, ' '],
])

test.each([
  { id: 'pm-42', becomes: 'pm-uid-abc%2B%2F%3D' },
  { id: 'pm-43', becomes: 'pm-43' },
  { id: 'pm-44', becomes: 'pm-44' },
  { id: 'pm-uid-42', becomes: 'pm-uid-42' },
  { id: 'ch-42', becomes: 'ch-42' },
])('the conversation $id goes on as $becomes', ({ id, becomes }) => {
  expect(normalizePrivateChatChannelId(id, (clid) => known.get(clid))).toBe(becomes)
})

test('a private conversation tells its partner, and no other id does', () => {
  expect(parsePmUid(pmChannelIdFromUid(' abc+/= '))).toBe('abc+/=')
  expect(['server-root', 'pm-42', 'pm-uid-', 'pm-uid-%20', 'pm-uid-%E0%A4%A'].map(parsePmUid)).toEqual(
    Array(5).fill(null),
  )
  expect(['pm-42', 'pm-0', 'pm-', 'pm-4.2', 'pm-uid-42', 'ch-42'].map(parsePmClid)).toEqual([
    42,
    ...Array(5).fill(null),
  ])
})
