/*
 * Times two clicks in the built permission editor, with canned answers in place of the main
 * process: the change to another group, and the tick of a right. Every name in PermissionType is
 * both in the catalogue and among the values, so the table is at its fullest. Both clicks go
 * through the same measuring function in the page, first for the groups and then for the right,
 * whose count of touched rows is reported too.
 */
import { groupPermissions } from '@brondal/shared/permissions/headings.ts'
import { PermissionType } from '@brondal/shared/permissions/names.ts'
import type { PermissionGroup } from '@brondal/shared/permissions/records.ts'
import { openBuiltPage } from '../src/testing/built-page.ts'

const TIMES = 12
const names = Object.values(PermissionType)

const group = (id: number): PermissionGroup => ({
  ...{ id, name: `Group ${id}`, type: 1, iconId: 0, sortId: id, savedb: true, nameMode: 0 },
})

/** The editor with every permission that servers know, each given to the group. */
export default async function measure() {
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const window = await openBuiltPage(
    'permission-editor?connectionId=home',
    {
      'connection.listTabs': { activeConnectionId: 'home', connections },
      'connection.getState': 'connected',
      'connection.getTree': [],
      'connection.getServerInfo': null,
      'permissions.getCatalog': groupPermissions(names.map((permname) => ({ permname }))),
      'permissions.listGroups': [group(1), group(2)],
      'permissions.listValues': names.map((name) => ({ name, value: 1, negated: false, skip: false })),
      'permissions.setValue': undefined,
      'permissions.removeValue': undefined,
    },
    { width: 1000, height: 700 },
  )
  try {
    await window.page.waitForSelector('.permission-table [type="checkbox"]')
    // With two groups, the one not selected is the other one after each click, so the same
    // selector goes back and forth between them.
    const values = await window.page.evaluate(changeAndSee, '.subjects [aria-selected="false"]', TIMES)
    const right = await window.page.evaluate(changeAndSee, '.permission-table [type="checkbox"]', TIMES)
    return [
      { name: "another group's values", value: values.tookMs, unit: 'ms', aim: 'under 60' },
      { name: 'one ticked right', value: right.tookMs, unit: 'ms', aim: 'under 8' },
      { name: 'rows that it redraws', value: right.rows, unit: '', aim: '1' },
    ]
  } finally {
    await window.close()
  }
}

/** Runs in the page. What it clicks is answered at once, so the rest is drawing. */
async function changeAndSee(selector: string, times: number) {
  const took: number[] = []
  const rows = new Set<Element | null>()
  const watching = new MutationObserver((changes) => {
    for (const { target } of changes) rows.add((target as Element).closest?.('.permission-table [data-row]'))
  })
  watching.observe(document.body, { subtree: true, childList: true, attributes: true })
  for (let time = 0; time < times; time++) {
    // Leaves time for late work of the last click, which would count towards this one.
    await new Promise((resolve) => setTimeout(resolve, 100))
    const start = performance.now()
    document.querySelector<HTMLElement>(selector)!.click()
    // Waits one task before it first looks, because the table may not be marked busy right after
    // the click.
    do await new Promise((resolve) => setTimeout(resolve))
    while (document.querySelector('.permission-table [aria-busy="true"]'))
    // It forces what has changed to be laid out.
    document.body.getBoundingClientRect()
    took.push(performance.now() - start)
  }
  // Changes outside the table's rows may have put null in the set. A row touched by all 12 clicks
  // counts once.
  rows.delete(null)
  // The machine does other things too.
  return { tookMs: Math.min(...took), rows: rows.size }
}
