import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Budget, createBudgets } from '@brondal/voice-server/budget.ts'
import { keepInFile } from '@brondal/voice-server/kept-file.ts'
import { networkOf } from '@brondal/voice-server/world/addresses.ts'
import type { Account } from './accounts/accounts.ts'
import type { Nickname } from './nicknames/nicknames.ts'
import type { ListedServer } from './server-list/servers.ts'

/** What outlasts the server. */
type Lasting = { accounts: Account[]; nicknames: Nickname[]; lastNicknameId: number }

export type Community = Lasting & {
  /** Under which people find it. */
  url: string
  /** By address and port. */
  servers: Map<string, ListedServer>
  /** What an address has left of logins and new accounts, which cost work and could be guesses. */
  attempts(address: string): Budget
  /** Resolves once everything so far is kept. */
  save(): Promise<void>
}

/** Without a folder, nothing outlasts the server. */
export async function openCommunity(folder: string | undefined): Promise<Community> {
  const lasting: Lasting = {
    accounts: [],
    nicknames: [],
    lastNicknameId: 0,
    ...(folder && (await readKept(fileIn(folder)))),
  }
  const attempts = createBudgets(30, 0.1)
  const community: Community = {
    ...lasting,
    url: '',
    servers: new Map(),
    attempts: (address) => attempts(networkOf(address)),
    save: async () => {},
  }
  if (folder) {
    await mkdir(folder, { recursive: true, mode: 0o700 })
    community.save = keepInFile(fileIn(folder), () => {
      const { accounts, nicknames, lastNicknameId } = community
      return JSON.stringify({ accounts, nicknames, lastNicknameId } satisfies Lasting)
    })
  }
  return community
}

const fileIn = (folder: string) => join(folder, 'community.json')

async function readKept(file: string): Promise<Partial<Lasting>> {
  try {
    return JSON.parse(await readFile(file, 'utf8'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {}
    throw error
  }
}
