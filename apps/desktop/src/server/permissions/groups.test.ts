/*
 * Checks which groups a client gets to see and how a newly made one is found again. The scripted
 * server keeps its own list, which changes as commands come in, while the session holds what it
 * last heard. Comparing `names()` with `names(false)` shows the difference between the two.
 */
import { expect, test } from 'vitest'
import type { NotifyRow } from '../../protocol/rows.ts'
import { openServerOperations, refusal } from '../testing.ts'
import { createGroup, deleteGroup, listGroups } from './groups.ts'

/** A server with groups, to which `servergroupadd` and `servergroupcopy` add what the test says. */
function openGroups(added: NotifyRow[] = []) {
  let groups: NotifyRow[] = [
    { sgid: '6', name: 'Admins', type: '1', sortid: '2' },
    { sgid: '7', name: 'Guests', type: '1', sortid: '1' },
    { sgid: '3', name: 'Moderation', type: '0' },
    { sgid: '2', name: 'Query', type: '2' },
  ]
  let isReachable = true
  const opened = openServerOperations((line) => {
    if (!isReachable) return refusal(2568, 'insufficient client permissions')
    // As on a real server, the reply to these commands is empty and does not tell the new id.
    if (/^servergroup(add|copy)/.test(line)) groups = [...groups, ...added]
    // The space after the id keeps `sgid=7` from matching `sgid=70`. It works because `force`
    // follows the id in the command.
    if (line.startsWith('servergroupdel'))
      groups = groups.filter(({ sgid }) => !line.includes(`sgid=${sgid} `))
    return line === 'servergrouplist' ? groups : []
  })
  const { session, hear } = opened
  return {
    ...opened,
    names: async (live = true) =>
      (await listGroups(session, { target: 'server', live })).map(({ name, id }) => `${name} ${id}`),
    // The length of the name serves as a number, which differs for the two permissions used here:
    // 33 and 34.
    allow: (permsid: string) =>
      hear('notifyclientneededpermissions', { permid: String(permsid.length), permsid, permvalue: '1' }),
    breakDown() {
      isReachable = false
    },
  }
}

test('people see the groups that they may edit, in their order, and what is known when the server says nothing', async () => {
  const { names, allow, breakDown, session } = openGroups()
  // Nothing has been asked yet, so the session knows no groups.
  expect(await names(false)).toEqual([])
  expect(await names()).toEqual(['Guests 7', 'Admins 6'])
  allow('b_serverinstance_modify_templates')
  expect(await names(false)).toEqual(['Moderation 3', 'Guests 7', 'Admins 6'])
  allow('b_serverinstance_modify_querygroup')
  // Deleting asks for the list again by itself, so Guests is gone below without a live call.
  await deleteGroup(session, { target: 'server', groupId: 7 })
  expect(await names(false)).toEqual(['Moderation 3', 'Query 2', 'Admins 6'])
  breakDown()
  // The refused list counts as no answer and takes none of the three groups away.
  expect(await names()).toEqual(['Moderation 3', 'Query 2', 'Admins 6'])
})

test('a new group is the one that came, and no older one or template of its name', async () => {
  const other = { sgid: '9', name: 'Moderation', type: '1', sortid: '5' }
  const { session, names, allow, lines } = openGroups([other, { ...other, sgid: '8', sortid: '9' }])
  allow('b_serverinstance_modify_templates')
  // This makes the session know the first four groups, so that 9 and 8 count as new afterwards.
  await names()
  const group = { target: 'server', name: ' Moderation ', type: 1 } as const
  // Template 3 has the same name but type 0. Of the two new ones, 9 comes first by its sort id 5.
  expect(await createGroup(session, group)).toMatchObject({ id: 9, type: 1 })
  // By now 8 and 9 are both known, so nothing is new and the first fitting group is taken.
  expect(await createGroup(session, { ...group, templateGroupId: 6 })).toMatchObject({ id: 9 })
  expect(lines.filter((line) => !line.endsWith('list'))).toEqual([
    'servergroupadd name=Moderation type=1',
    'servergroupcopy ssgid=6 tsgid=0 name=Moderation type=1',
  ])
  // No visible group has this name and type 2, so the command succeeds but the search finds
  // nothing.
  await expect(createGroup(session, { ...group, type: 2 })).rejects.toThrow('konnte aber nicht geladen')
  await expect(createGroup(session, { ...group, name: ' ' })).rejects.toThrow('Gruppenname fehlt')
})
