import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { keepInFile, readKeptFile } from '@brondal/serving/kept-file.ts'
import type { ServerReport } from '@brondal/shared/server-list/records.ts'
import type { ServerNicknameTargetType } from '@brondal/shared/server-nicknames/records.ts'
import { lockFile } from '@brondal/shell/system/single-instance.ts'
import { type Attempts, createAttempts } from './accounts/attempts.ts'
import { createReaders, type Readers } from './readers.ts'
import { openReportFolder, type ReportFolder } from './reports/folder.ts'

export type Account = {
  id: number
  username: string
  /** May be empty. Nobody has checked it. */
  email: string
  passwordHash: string
  /** Only the device knows the key itself. */
  authKeys: { device: string; hash: string }[]
  /** Where they have logged in, the newest first. */
  places?: string[]
  isStaff: boolean
  isPremium: boolean
  badges: { id: number; redeemedAt: string }[]
  /** The ids of the badges in the slots. */
  equipped: number[]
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

/** What outlasts the server. */
type Lasting = { accounts: Account[]; nicknames: Nickname[]; lastNicknameId: number }

export type Community = Lasting & {
  /** Under which people find it. */
  url: string
  folder: string | undefined
  updatesFolder: string
  /** By address and port. */
  servers: Map<string, ListedServer>
  attempts: Attempts
  reports: ReportFolder
  readers: Readers
  /** Resolves once everything so far is kept. */
  save(): Promise<void>
  /** Lets another server have the folder. */
  release(): void
}

/** Without a folder, nothing outlasts the server. */
export async function openCommunity(
  folder: string | undefined,
  log: (text: string) => void,
): Promise<Community> {
  const release = folder ? await lockFolder(folder) : () => {}
  const kept =
    folder &&
    (await readKeptFile(fileIn(folder), readLasting).catch((error) => {
      release()
      throw error
    }))
  const community: Community = {
    accounts: [],
    nicknames: [],
    lastNicknameId: 0,
    ...kept,
    url: '',
    folder,
    updatesFolder: '',
    servers: new Map(),
    attempts: createAttempts(),
    reports: openReportFolder(folder, log),
    readers: createReaders(),
    save: async () => {},
    release,
  }
  // Older servers took hosts of any length.
  community.nicknames = community.nicknames.filter(({ host }) => host.length <= LONGEST_HOST)
  if (folder) {
    community.save = keepInFile(fileIn(folder), () => {
      const { accounts, nicknames, lastNicknameId } = community
      return JSON.stringify({ accounts, nicknames, lastNicknameId } satisfies Lasting)
    })
  }
  return community
}

export const fileIn = (folder: string) => join(folder, 'community.json')

/** Two servers would take turns in forgetting what the other has kept. */
async function lockFolder(folder: string): Promise<() => void> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const release = lockFile(join(folder, 'server.lock'))
  if (release) return release
  throw Object.assign(new Error(`Another server has the folder ${folder}.`), { code: 'EBUSY' })
}

function readLasting(text: string): Partial<Lasting> {
  const kept = JSON.parse(text)
  if (!Array.isArray(kept?.accounts)) throw new Error('There are no accounts in it')
  return kept
}
