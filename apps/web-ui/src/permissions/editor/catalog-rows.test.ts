/*
 * Checks that a nested catalog flattens from top to bottom, and that a search keeps the headings
 * above each match while a collapsed heading hides what stands below it.
 */
import type { PermissionHeading } from '@brondal/shared/permissions/records.ts'
import { expect, test } from 'vitest'
import { catalogRows, shownRows } from './catalog-rows.ts'

const heading = (id: string, names: string[], children: PermissionHeading[] = []): PermissionHeading => ({
  id,
  name: id.toUpperCase(),
  permissions: names.map((name, index) => ({ id: index, name, description: '' })),
  children,
})

const rows = catalogRows({
  permissions: [],
  groups: [
    heading('server', ['b_stop'], [heading('info', ['b_info'])]),
    heading('client', [], [heading('ban', ['b_ban'])]),
  ],
})

// Collapsing does not count against a match: with /info/ and 'info' closed, `b_info` is hidden but
// still brings up SERVER and INFO.
test.each([
  {
    wanted: /./,
    collapsed: [],
    shown: ['SERVER', '- b_stop', '- INFO', '-- b_info', 'CLIENT', '- BAN', '-- b_ban'],
  },
  { wanted: /info/, collapsed: [], shown: ['SERVER', '- INFO', '-- b_info'] },
  { wanted: /./, collapsed: ['server', 'ban'], shown: ['SERVER', 'CLIENT', '- BAN'] },
  { wanted: /info/, collapsed: ['info'], shown: ['SERVER', '- INFO'] },
  { wanted: /nothing/, collapsed: [], shown: [] },
])('who looks for $wanted with $collapsed closed sees $shown', ({ wanted, collapsed, shown }) => {
  const seen = shownRows(rows, ({ name }) => wanted.test(name), new Set(collapsed))
  // One dash per level of depth; the trim removes the space that is left before a top heading.
  expect(seen.map((row) => `${'-'.repeat(row.depth)} ${row.name}`.trim())).toEqual(shown)
})
