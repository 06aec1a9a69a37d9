import type { PermissionSubject } from '@brondal/shared/permissions/records.ts'
import { expect, test } from 'vitest'
import { openServerOperations, refusal } from '../testing.ts'
import { resolveClientDatabaseId } from './members.ts'
import { listValues, removeValue, setValue } from './values.ts'

const group = { kind: 'server-group', groupId: 6 } as const

test('the power to grant a permission is part of it, whichever the server tells first', async () => {
  const { session } = openServerOperations(() => [
    { permsid: 'i_needed_modify_power_b_kick', permvalue: '75', permnegated: '0', permskip: '1' },
    { permsid: 'i_talk', permvalue: '-1', permnegated: '1', permskip: '1' },
    { permsid: 'i_needed_modify_power_i_talk', permvalue: '50', permnegated: '0', permskip: '0' },
    { permsid: 'b_kick_self', permvalue: '1', permnegated: '0', permskip: '0' },
  ])
  expect(await listValues(session, group)).toEqual([
    { name: 'b_kick', value: 0, negated: false, skip: false, granted: 75 },
    { name: 'b_kick_self', value: 1, negated: false, skip: false },
    { name: 'i_talk', value: -1, negated: true, skip: true, granted: 50 },
  ])
})

test.each<{ subject: PermissionSubject; ids: string; command: string }>([
  { subject: group, ids: 'sgid=6', command: 'servergroup' },
  { subject: { kind: 'channel-group', groupId: 6 }, ids: 'cgid=6', command: 'channelgroup' },
  { subject: { kind: 'channel', channelId: 3 }, ids: 'cid=3', command: 'channel' },
  { subject: { kind: 'client', clientDatabaseId: 9 }, ids: 'cldbid=9', command: 'client' },
  {
    subject: { kind: 'client-channel', clientDatabaseId: 9, channelId: 3 },
    ids: 'cid=3 cldbid=9',
    command: 'channelclient',
  },
])('a change of $command permissions is about $ids', async ({ subject, ids, command }) => {
  const { session, lines } = openServerOperations()
  await listValues(session, subject)
  const change = { subject, name: 'i_icon_id', value: 4294967295, negated: true, skip: true }
  await setValue(session, { ...change, mode: 'value' })
  await setValue(session, { ...change, mode: 'grant', value: 75 })
  await removeValue(session, { subject, name: 'i_icon_id', mode: 'grant' })
  expect(lines).toEqual([
    `${command}permlist ${ids} -permsid`,
    `${command}addperm ${ids} permsid=i_icon_id permvalue=-1 permnegated=1 permskip=1`,
    `${command}addperm ${ids} permsid=i_needed_modify_power_i_icon_id permvalue=75 permnegated=0 permskip=0`,
    `${command}delperm ${ids} permsid=i_needed_modify_power_i_icon_id`,
  ])
})

test('what a permission changes in the tree shows once the server has taken it', async () => {
  let isAllowed = true
  const { session, model, hear } = openServerOperations(() => (isAllowed ? [] : refusal(2568, 'no')))
  hear('notifyservergrouplist', { sgid: '6', name: 'Admins', iconid: '300' })
  const icon = { subject: group, name: 'i_icon_id', mode: 'value', value: -1 } as const
  await setValue(session, icon)
  expect(model.serverGroups.get(6)?.iconId).toBe(4294967295)
  isAllowed = false
  await expect(removeValue(session, icon)).rejects.toThrow('no')
  expect(model.serverGroups.get(6)?.iconId).toBe(4294967295)
  isAllowed = true
  await setValue(session, { ...icon, mode: 'grant', value: 75 })
  await removeValue(session, icon)
  expect(model.serverGroups.get(6)?.iconId).toBe(0)
})

test('a group that has gone is named, with what people can do', async () => {
  const { session } = openServerOperations(() => refusal(4864, 'invalid group ID'))
  await expect(listValues(session, group)).rejects.toThrow(/Server-Gruppe #6 .*Liste neu laden.*\(invalid/)
  await expect(listValues(session, { kind: 'channel', channelId: 1 })).rejects.toThrow(/^invalid group ID$/)
})

test('somebody is found by their client id, else by their unique id', async () => {
  const { session, lines } = openServerOperations((line) =>
    line.includes('cluid') ? [{ cldbid: '12' }] : [],
  )
  expect(await resolveClientDatabaseId(session, { clientId: 5, uniqueId: 'a/b=' })).toEqual({
    clientDatabaseId: 12,
  })
  expect(lines).toEqual(['clientinfo clid=5', 'clientgetdbidfromuid cluid=a\\/b='])
  await expect(resolveClientDatabaseId(session, {})).rejects.toThrow('nicht ermittelt')
  expect(lines).toHaveLength(2)
})
