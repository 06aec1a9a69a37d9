import { Refusal } from '../errors.ts'
import { type FileTraffic, type MonthOfFiles, noFileTraffic } from '../records/file-traffic.ts'
import type { Person } from '../records/person.ts'
import { crowdOf } from './people.ts'
import { permissionOf } from './permissions.ts'
import type { Client, World } from './world.ts'

export function countFileBytes(
  world: World,
  { person, fileTraffic }: Client,
  way: keyof FileTraffic,
  bytes: number,
): void {
  for (const traffic of [world.fileTraffic, fileTraffic]) traffic[way] += bytes
  const month = thisMonth(person)
  person.fileTraffic = { ...month, [way]: month[way] + bytes }
}

/** The server has a quota for everybody, and permissions another for some. Both count, in MiB a month. */
const QUOTAS: Record<keyof FileTraffic, { ofServer: string; ofPerson: string }> = {
  downloaded: { ofServer: 'virtualserver_download_quota', ofPerson: 'i_ft_quota_mb_download_per_client' },
  uploaded: { ofServer: 'virtualserver_upload_quota', ofPerson: 'i_ft_quota_mb_upload_per_client' },
}

export function mustHaveQuota(world: World, client: Client, way: keyof FileTraffic, bytes: number): void {
  const { ofServer, ofPerson } = QUOTAS[way]
  for (const mebibytes of [Number(world.properties[ofServer]), permissionOf(world, client, ofPerson)]) {
    const isLimited = mebibytes >= 0
    if (isLimited && thisMonth(client.person)[way] + bytes > mebibytes * 1024 ** 2)
      throw new Refusal('quotaUsedUp')
  }
}

/** The limits for all together and for one person, in bytes a second. */
const PACES: Record<keyof FileTraffic, { ofServer: string; ofPerson: string }> = {
  downloaded: {
    ofServer: 'virtualserver_max_download_total_bandwidth',
    ofPerson: 'i_ft_max_bandwidth_download',
  },
  uploaded: { ofServer: 'virtualserver_max_upload_total_bandwidth', ofPerson: 'i_ft_max_bandwidth_upload' },
}
type Booking = { crowd: string; until: number; isOver(): boolean }
/** Until when the bytes that have been let through take up the road. */
const bookings = new WeakMap<World | Client, Partial<Record<keyof FileTraffic, Booking[]>>>()

/**
 * How long these bytes have to wait before they go on. However much a crowd moves at once, all others get as much, and what
 * is broken off takes up nothing.
 */
export function waitForFileBytes(
  world: World,
  client: Client,
  way: keyof FileTraffic,
  bytes: number,
  isOver: () => boolean,
): number {
  const { ofServer, ofPerson } = PACES[way]
  const now = performance.now()
  const crowd = crowdOf(client)
  const waits = [
    { road: world, perSecond: Number(world.properties[ofServer]) },
    { road: client, perSecond: permissionOf(world, client, ofPerson) },
  ].map(({ road, perSecond }) => {
    if (perSecond <= 0) return 0
    const booked = (bookings.get(road)?.[way] ?? []).filter((one) => one.until > now && !one.isOver())
    const own = booked.filter((one) => one.crowd === crowd)
    const crowds = new Set([crowd, ...booked.map((one) => one.crowd)]).size
    const until = Math.max(now, ...own.map((one) => one.until)) + (bytes / perSecond) * 1000 * crowds
    bookings.set(road, { ...bookings.get(road), [way]: [...booked, { crowd, until, isOver }] })
    return until - now
  })
  return Math.max(...waits)
}

export function thisMonth(person: Person): MonthOfFiles {
  const month = new Date().toISOString().slice(0, 7)
  if (person.fileTraffic.month !== month) person.fileTraffic = { month, ...noFileTraffic() }
  return person.fileTraffic
}
