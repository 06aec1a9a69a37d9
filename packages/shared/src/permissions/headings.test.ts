/*
 * Checks how the server's flat permission list becomes a tree of headings: by marker rows where
 * there are some, by the prefix of the names otherwise. It also holds the limits on size and the
 * rule that heading ids are unique.
 */
import { expect, test } from 'vitest'
import { groupPermissions, PERMISSION_GROUP_MAPPING } from './headings.ts'

/**
 * Gives one line for each heading, with '- ' for each level of depth, and its children right after
 * it, so that a whole tree compares as a list.
 */
const shown = (groups: ReturnType<typeof groupPermissions>['groups'], depth = 0): string[] =>
  groups.flatMap(({ name, permissions, children }) => [
    `${'- '.repeat(depth)}${[`${name}:`, ...permissions.map((permission) => permission.name)].join(' ')}`,
    ...shown(children, depth + 1),
  ])

// The markers end at 2 and 4, so Global takes ids 1 and 2, and Information 3 and 4. Id 5 lies past
// the last marker: i_five stays in the flat list but below no heading. The grant row is left out
// yet still counted, which is why b_three gets id 3.
test('permissions stand once, in order, below the heading whose marker follows them', () => {
  const { permissions, groups } = groupPermissions([
    { permid: '1', permname: 'b_one', permdesc: 'First' },
    { permid: '2', permname: 'i_needed_modify_power_one' },
    { group_id_end: '2' },
    // Without an id of its own a permission takes its place among all of them.
    { permname: 'b_three' },
    { permid: '4', permname: 'i_four' },
    { group_id_end: '', permid: '5', permname: 'i_five' },
    { groupidend: '4' },
  ])
  expect(permissions.map(({ id, name }) => `${id} ${name}`)).toEqual([
    '1 b_one',
    '3 b_three',
    '4 i_four',
    '5 i_five',
  ])
  expect(shown(groups)).toEqual(['Global: b_one', '- Information: b_three i_four'])
  expect(groups[0]).toMatchObject({ id: 'g-0-Global-0-2', permissions: [{ description: 'First' }] })
})

// The mapping has 26 headings, so the marker at index 26 finds none and becomes a top heading
// named after its end, 'Group 26'.
test('a server with all markers and one more shows every heading under its own id', () => {
  const markers = Array.from({ length: 27 }, (_, index) => ({ group_id_end: String(index) }))
  const { groups } = groupPermissions(markers)
  expect(groups.map(({ name, children }) => `${name} ${children.length}`)).toEqual([
    'Global 4',
    'Virtual Server 3',
    'Channel 5',
    'Group 4',
    'Client 4',
    'File Transfer 0',
    'Group 26 0',
  ])
  // Names such as Information recur, so a name alone could not serve as an id.
  const ids = groups.flatMap((group) => [group.id, ...group.children.map((child) => child.id)])
  expect(new Set(ids).size).toBe(PERMISSION_GROUP_MAPPING.length + 1)
})

// Headings come in the order in which their prefixes first appear, and an unknown prefix such as x
// names itself.
test('without markers the names give the headings', () => {
  const rows = ['b_a', 'x_b', 'i_c', 'b_d'].map((permname) => ({ permname }))
  expect(shown(groupPermissions(rows).groups)).toEqual(['Boolean: b_a b_d', 'x: x_b', 'Integer: i_c'])
})

test('a list that is far too long, with headings that overlap, stays small', () => {
  // Every other heading reaches from 0 to 9999. If placed permissions were not taken out, each of
  // those would repeat the whole list.
  const markers = Array.from({ length: 20_000 }, (_, index) => ({ group_id_end: index % 2 ? '0' : '9999' }))
  const rows = Array.from({ length: 9_000 }, (_, index) => ({
    permname: `b_${index}`,
    permdesc: 'x'.repeat(9_999),
  }))
  const { permissions, groups } = groupPermissions([...markers, ...rows])
  const below = (headings: typeof groups): number =>
    headings.reduce((sum, heading) => sum + heading.permissions.length + below(heading.children), 0)
  expect(permissions).toHaveLength(5_000)
  expect(below(groups)).toBe(5_000)
  // 5,000 descriptions cut to 1,000 characters make 5 million; the rest is room for names, ids and
  // headings.
  expect(JSON.stringify(groups).length).toBeLessThan(6_000_000)
})
