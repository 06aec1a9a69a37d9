import { Refusal } from '../errors.ts'
import type { FileTraffic, MonthOfFiles } from '../records/file-traffic.ts'
import type { Person } from '../records/person.ts'
import { permissionOf } from './permissions.ts'
import type { Client, World } from './world.ts'

export const noFileTraffic = (): FileTraffic => ({ downloaded: 0, uploaded: 0 })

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

export function thisMonth(person: Person): MonthOfFiles {
  const month = new Date().toISOString().slice(0, 7)
  if (person.fileTraffic.month !== month) person.fileTraffic = { month, ...noFileTraffic() }
  return person.fileTraffic
}
