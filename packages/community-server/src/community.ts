import { join } from 'node:path'
import { openRecords } from '@brondal/serving/records/open-records.ts'
import { createSaving } from '@brondal/serving/records/saving.ts'
import type { ServerReport } from '@brondal/shared/server-list/records.ts'
import { type Attempts, createAttempts } from './accounts/attempts.ts'
import { createNames, type Names } from './accounts/names.ts'
import { type Lasting, newLasting } from './lasting.ts'
import { mustHaveEnded, readOld } from './old-file.ts'
import { createReaders, type Readers } from './readers.ts'
import { openReportFolder, type ReportFolder } from './reports/folder.ts'

export type ListedServer = ServerReport & { ip: string; reportedAt: number }

export type Community = Lasting & {
  /** Under which people find it. */
  url: string
  folder: string | undefined
  updatesFolder: string
  /** What accounts are found by. */
  names: Names
  /** By address and port. */
  servers: Map<string, ListedServer>
  attempts: Attempts
  reports: ReportFolder
  readers: Readers
  /** Resolves once everything so far is kept. */
  save(): Promise<void>
  /** Leaves nothing of what has been deleted. */
  clean(): Promise<void>
  /** Lets another server have the folder. */
  close(): Promise<void>
}

/** Without a folder, nothing outlasts the server. */
export async function openCommunity(
  folder: string | undefined,
  log: (text: string) => void,
): Promise<Community> {
  const logged = (text: string) => log(`[community-server] ${text}`)
  if (folder) mustHaveEnded(folder)
  const records = folder
    ? await openRecords(join(folder, 'community.db'), newLasting(), readOld, logged)
    : undefined
  const lasting = { ...newLasting(), ...records?.kept }
  const community: Community = {
    ...lasting,
    url: '',
    folder,
    updatesFolder: '',
    names: createNames(lasting.accounts.values()),
    servers: new Map(),
    attempts: createAttempts(),
    reports: openReportFolder(folder, log),
    readers: createReaders(),
    save: records ? createSaving(() => records.changes(community), records.write) : async () => {},
    clean: async () => records?.clean(),
    close: async () => records?.close(),
  }
  return community
}
