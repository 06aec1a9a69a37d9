import { join } from 'node:path'
import { openRecords } from '@brondal/serving/records/open-records.ts'
import { createSaving } from '@brondal/serving/records/saving.ts'
import type { ServerReport } from '@brondal/shared/server-list/records.ts'
import type { ServerNicknameTargetType } from '@brondal/shared/server-nicknames/records.ts'
import { type Attempts, createAttempts } from './accounts/attempts.ts'
import { createNames, type Names } from './accounts/names.ts'
import { mustHaveEnded, readOld } from './old-file.ts'
import { createReaders, type Readers } from './readers.ts'
import { openReportFolder, type ReportFolder } from './reports/folder.ts'

export type Account = {
  id: number
  username: string
  /** May be empty. Nobody has checked it. */
  email: string
  passwordHash: string
  /** Only the device knows the key itself. */
  authKeys: readonly { device: string; hash: string }[]
  /** Where they have logged in, the newest first. */
  places?: readonly string[]
  isStaff: boolean
  isPremium: boolean
  badges: readonly { id: number; redeemedAt: string }[]
  /** The ids of the badges in the slots. */
  equipped: readonly number[]
}

export type Nickname = {
  id: number
  accountId: number
  nickname: string
  targetType: ServerNicknameTargetType
  host: string
  port: number
  lastUsedAt: number
}

/** Everybody loads the hosts of all nicknames, and behind a "%" an address may go on without end. */
export const LONGEST_HOST = 253

export type ListedServer = ServerReport & { ip: string; reportedAt: number }

/** What outlasts the server. All in it is a `record`, and tells by itself that it has changed. */
export type Lasting = {
  /** By their ids. */
  accounts: Map<number, Account>
  /** By their names in small letters. */
  nicknames: Map<string, Nickname>
}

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

const newLasting = (): Lasting => ({ accounts: new Map(), nicknames: new Map() })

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
