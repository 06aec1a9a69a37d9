/*
 * Checks filtering and sorting on four small servers whose names differ in case, accent and a
 * trailing space. Each filter case changes a few defaults and lists the names that should remain,
 * in their original order.
 */
import type { WeblistServer } from '@brondal/shared/server-list/records.ts'
import { expect, test } from 'vitest'
import { DEFAULT_FILTERS, filterServers, type ServerListFilters, sortServers } from './servers.ts'

const server = (name: string, online: number, places: number, more: Partial<WeblistServer> = {}) => ({
  ip: '10.0.0.1',
  port: 9987,
  name,
  clients_online: online,
  max_clients: places,
  has_password: false,
  can_create_channels: true,
  ...more,
})
/**
 * Each one sits on an edge. "alpha " is full with 10 of 10, "Älpha" has 0 places and must not
 * count as full, and "Beta" has one user more than the default range allows.
 */
const servers = [
  server('Alpha', 0, 32),
  server('alpha ', 10, 10),
  server('Älpha', 0, 0, { has_password: true }),
  server('Beta', 101, 512, { can_create_channels: false }),
]
const names = (list: WeblistServer[]) => list.map(({ name }) => name)

test.each<{ filters: Partial<ServerListFilters>; shown: string[] }>([
  { filters: {}, shown: ['Alpha', 'Älpha', 'Beta'] },
  { filters: { hideEmpty: true, hideFull: false }, shown: ['alpha ', 'Beta'] },
  { filters: { hideFull: false, nameQuery: ' ALPHA ', nameMatch: 'equals' }, shown: ['Alpha'] },
  { filters: { nameQuery: 'pha' }, shown: ['Alpha', 'Älpha'] },
  { filters: { hideFull: false, users: { isOn: true, min: 1, max: 100 } }, shown: ['alpha '] },
  { filters: { slots: { isOn: true, min: 512, max: 0 } }, shown: [] },
  { filters: { hasPassword: true }, shown: ['Älpha'] },
  { filters: { canCreateChannels: false }, shown: ['Beta'] },
])('$filters leaves $shown', ({ filters, shown }) => {
  // The defaults hide full servers, so "alpha " shows up only where `hideFull` is turned off. The
  // slots from 512 to 0 match nothing, as the ends of a range are not swapped.
  expect(names(filterServers(servers, { ...DEFAULT_FILTERS, ...filters }))).toEqual(shown)
})

test.each([
  { column: 'name', isDescending: false, order: ['Alpha', 'Älpha', 'Beta'] },
  { column: 'name', isDescending: true, order: ['Beta', 'Alpha', 'Älpha'] },
  { column: 'clients', isDescending: true, order: ['Beta', 'Alpha', 'Älpha'] },
  { column: 'password', isDescending: true, order: ['Älpha', 'Alpha', 'Beta'] },
])('sorted by $column, those that are equal stay in their order: $order', ({ order, ...sort }) => {
  // Without "alpha " the ties are easy to read: "Alpha" and "Älpha" are equal by name and by
  // users, and keep this order in both directions.
  const listed = servers.filter(({ name }) => name !== 'alpha ')
  expect(names(sortServers(listed, sort, 'de'))).toEqual(order)
})
