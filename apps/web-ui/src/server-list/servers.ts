/*
 * Holds the rules of the server list apart from its window: how servers are addressed, filtered
 * and sorted. The functions return new arrays and leave the given ones as they are. Addresses
 * serve as identity, so `withoutTwins` has to run before rows are keyed by them; of two servers
 * with the same address the later one stays, at the place of the first.
 */
import { joinHostPort } from '@brondal/shared/connect/host-port.ts'
import type { WeblistServer } from '@brondal/shared/server-list/records.ts'
import type { Sort } from '../table/TableHead.tsx'

/**
 * Both ends belong to the range. While it is off, its numbers are kept but have no effect.
 */
export type Range = { isOn: boolean; min: number; max: number }
/** Null is for people who don't mind. */
type Choice = boolean | null

export type ServerListFilters = {
  nameQuery: string
  nameMatch: 'contains' | 'starts' | 'equals'
  hideEmpty: boolean
  hideFull: boolean
  users: Range
  slots: Range
  hasPassword: Choice
  canCreateChannels: Choice
}

/**
 * Full servers are hidden from the start. The ranges carry numbers although they are off, so that
 * turning one on has something to begin with.
 */
export const DEFAULT_FILTERS: ServerListFilters = {
  nameQuery: '',
  nameMatch: 'contains',
  hideEmpty: false,
  hideFull: true,
  users: { isOn: false, min: 1, max: 100 },
  slots: { isOn: false, min: 0, max: 512 },
  hasPassword: null,
  canCreateChannels: null,
}

type ServerColumn = 'name' | 'clients' | 'password' | 'channels' | 'address'

/** As people would type it. */
export const serverAddress = ({ ip, port }: WeblistServer): string => joinHostPort({ host: ip, port })

/** Rows are told apart by their addresses. */
export const withoutTwins = (servers: WeblistServer[]): WeblistServer[] => [
  ...new Map(servers.map((server) => [serverAddress(server), server])).values(),
]

export function filterServers(servers: WeblistServer[], filters: ServerListFilters): WeblistServer[] {
  const { hideEmpty, hideFull, users, slots, hasPassword, canCreateChannels } = filters
  const isNamed = nameTest(filters)
  return servers.filter((server) => {
    const { name, clients_online: online, max_clients: places } = server
    // A server has to pass all of these. One with 0 places is not taken as full, although 0 users
    // are already as many as 0 places. A choice of null is replaced by the server's own value,
    // which then equals itself; false is a real choice and is not replaced by `??`.
    return (
      isNamed(name) &&
      !(hideEmpty && online === 0) &&
      !(hideFull && places > 0 && online >= places) &&
      isWithin(online, users) &&
      isWithin(places, slots) &&
      (hasPassword ?? server.has_password) === server.has_password &&
      (canCreateChannels ?? server.can_create_channels) === server.can_create_channels
    )
  })
}

function nameTest({ nameQuery, nameMatch }: ServerListFilters): (name: string) => boolean {
  // The query is trimmed, the names are not: " ALPHA " equals "Alpha" but not "alpha ".
  const query = nameQuery.trim().toLowerCase()
  // Without this, an empty query with `equals` would hide every server that has a name.
  if (!query) return () => true
  const tests = {
    contains: (name: string) => name.includes(query),
    starts: (name: string) => name.startsWith(query),
    equals: (name: string) => name === query,
  }
  return (name) => tests[nameMatch](name.toLowerCase())
}

const isWithin = (count: number, { isOn, min, max }: Range) => !isOn || (count >= min && count <= max)

/** Those that are equal stay in the order of the list, whichever way it is sorted. */
export function sortServers(
  servers: WeblistServer[],
  { column, isDescending }: Sort,
  locale: string,
): WeblistServer[] {
  const compare = comparisonBy(column as ServerColumn, locale)
  // Turning the sign leaves equal servers at zero, and the stable sort keeps their order.
  // Reversing a sorted list would turn them round as well.
  const direction = isDescending ? -1 : 1
  return servers.toSorted((a, b) => direction * compare(a, b))
}

type Comparison = (a: WeblistServer, b: WeblistServer) => number

function comparisonBy(column: ServerColumn, locale: string): Comparison {
  switch (column) {
    case 'clients':
      return (a, b) => a.clients_online - b.clients_online
    case 'password':
      return (a, b) => Number(a.has_password) - Number(b.has_password)
    case 'channels':
      return (a, b) => Number(a.can_create_channels) - Number(b.can_create_channels)
    case 'address': {
      // The collator is made once for each sort, not for each pair.
      const { compare } = new Intl.Collator(locale)
      return (a, b) => compare(serverAddress(a), serverAddress(b))
    }
    case 'name': {
      // Base sensitivity ignores case, and accents where the locale does not treat them as
      // separate letters: in German "Alpha" and "Älpha" are equal.
      const { compare } = new Intl.Collator(locale, { sensitivity: 'base' })
      return (a, b) => compare(a.name, b.name)
    }
  }
}

/** What a click on the title of a column does. People look for names from A, and for the most of anything else. */
export function sortByColumn(sort: Sort, column: string): Sort {
  // A second click on the same column turns the direction. A new column starts anew: from
  // "clients" descending, a click on "name" sorts ascending, and another one descending.
  const isSame = sort.column === column
  return { column, isDescending: isSame ? !sort.isDescending : !['name', 'address'].includes(column) }
}
