import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { createPrivilegeKey, editPrivilegeKey, listPrivilegeKeys, usePrivilegeKey } from './privilege-keys.ts'

test('keys are read from both names that servers give their fields, and blank ones are left out', async () => {
  const { session } = openServerOperations((): NotifyRow[] => [
    { token: ' ' },
    { token: 'a ', tokenid: '0', token_type: '1', token_id1: '5', tokenid2: '9', token_created: '0' },
    { token: 'b', tokentype: '0', tokenid1: '6', tokencreated: '1700000000', tokendescription: 'Bob' },
  ])
  expect(await listPrivilegeKeys(session)).toEqual([
    { token: 'a', tokenId: 0, type: 1, groupId: 5, channelId: 9, description: '' },
    { token: 'b', type: 0, groupId: 6, channelId: 0, created: 1_700_000_000, description: 'Bob' },
  ])
})

test.each([
  { type: 0 as const, sent: 'tokentype=0 tokenid1=5 tokenid2=0 tokendescription=Bob' },
  { type: 1 as const, sent: 'tokentype=1 tokenid1=5 tokenid2=9 tokendescription=Bob' },
])('a key of type $type is created by $sent', async ({ type, sent }) => {
  const { session, lines } = openServerOperations(() => [{ token: ' new ' }])
  const key = { type, groupId: 5, channelId: 9, description: ' Bob ' }
  expect(await createPrivilegeKey(session, key)).toEqual({ token: 'new' })
  expect(lines).toEqual([`tokenadd ${sent}`])
})

test('an answer without a key is a failure', async () => {
  const { session, log } = openServerOperations()
  const key = { type: 0 as const, groupId: 5, channelId: 0, description: '' }
  await expect(createPrivilegeKey(session, key)).rejects.toThrow('Server lieferte keinen Privilege Key')
  expect(log).toEqual([])
})

test.each([
  { description: undefined, deleteActionIds: [3, 4], sent: 'tokenedit token=k|action_id=3|action_id=4' },
  { description: '', deleteActionIds: [], sent: 'tokenedit token=k token_description=' },
])('a key is edited by $sent', async ({ sent, ...edit }) => {
  const { session, lines } = openServerOperations()
  await editPrivilegeKey(session, { token: 'k', ...edit })
  expect(lines).toEqual([sent])
})

test.each([
  { id: 3840, says: 'privilege-key-invalid' },
  { id: 2568, says: 'in the words of the server' },
])('a key that is refused with $id fails with "$says"', async ({ id, says }) => {
  const { session, log } = openServerOperations(() => refusal(id, 'in the words of the server'))
  await expect(usePrivilegeKey(session, 'k')).rejects.toThrow(says)
  expect(log).toEqual([])
})
