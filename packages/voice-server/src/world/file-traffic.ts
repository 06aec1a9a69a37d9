import type { Client, Person, World } from './world.ts'

export type FileTraffic = { downloaded: number; uploaded: number }
/** The month as "2027-01". */
export type MonthOfFiles = FileTraffic & { month: string }

export const noFileTraffic = (): FileTraffic => ({ downloaded: 0, uploaded: 0 })

export function countFileBytes(
  world: World,
  { person, fileTraffic }: Client,
  way: keyof FileTraffic,
  bytes: number,
): void {
  for (const traffic of [world.fileTraffic, fileTraffic, thisMonth(person)]) traffic[way] += bytes
}

export function thisMonth(person: Person): MonthOfFiles {
  const month = new Date().toISOString().slice(0, 7)
  if (person.fileTraffic.month !== month) person.fileTraffic = { month, ...noFileTraffic() }
  return person.fileTraffic
}
