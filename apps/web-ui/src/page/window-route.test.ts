// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { readPinnedConnectionIdFromHash } from './pinned-window.ts'
import { findRoute } from './window-route.ts'

const routes = [{ name: 'channel-edit' }, { name: 'channel-tree' }, { name: 'connect', exact: true }]

test.each([
  { fragment: '', route: undefined },
  { fragment: '#channel-tree', route: 'channel-tree' },
  { fragment: '#channel-edit?mode=create&connectionId=%20tab%201%20', route: 'channel-edit', tab: 'tab 1' },
  { fragment: '#connect?connectionId=', route: 'connect' },
  { fragment: '#connections', route: undefined },
])('the fragment "$fragment" names $route', ({ fragment, route, tab }) => {
  expect(findRoute(routes, fragment)?.name).toBe(route)
  expect(readPinnedConnectionIdFromHash(fragment)).toBe(tab)
})
