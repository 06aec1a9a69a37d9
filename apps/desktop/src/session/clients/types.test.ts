/*
 * Lets a client enter a test session and checks which type it gets and whether the tree shows it.
 * The type comes from the reported numbers, or from the playlist and version.
 */
import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { createTestSession } from '../testing.ts'

// Type 1 has an entry but stays out of the tree, while type 3 gets no entry at all. 'music-1'
// counts as a bot and 'musical 3' does not, because a letter follows the word.
test.each<{ told: NotifyRow; type?: number; isShown: boolean }>([
  { told: { client_type: '0' }, type: 0, isShown: true },
  { told: { client_type: '1' }, type: 1, isShown: false },
  { told: { client_type: '0', client_type_exact: '4' }, type: 4, isShown: true },
  { told: { client_type: '0', client_type_exact: '5' }, type: 5, isShown: true },
  { told: { client_type: '0', client_type_exact: '3' }, isShown: false },
  { told: { client_version: 'Duradaro 1' }, type: 4, isShown: true },
  { told: { client_version: 'music-1' }, type: 4, isShown: true },
  { told: { client_version: 'musical 3' }, type: 0, isShown: true },
  { told: { client_playlist_id: '0' }, type: 0, isShown: true },
  { told: { client_playlist_id: '3' }, type: 4, isShown: true },
])('a client with $told has the type $type', ({ told, type, isShown }) => {
  const { hear, model } = createTestSession()
  hear('channellist', { cid: '7' })
  hear('notifycliententerview', { clid: '5', ctid: '7', ...told })
  hear('channellistfinished')
  expect(model.clientMap.get(5)?.type).toBe(type)
  expect(JSON.stringify(model.tree).includes('Client 5')).toBe(isShown)
})
