import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Budget, createBudgets } from '@brondal/voice-server/budget.ts'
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
  const community: Community = {
    ...lasting,
    url: '',
    servers: new Map(),
    attempts: createBudgets(30, 0.1),
    save: async () => {},
  }
  if (folder) community.save = keeperOf(community, folder)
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

function keeperOf(community: Community, folder: string): () => Promise<void> {
  let written = ''
  let writing = Promise.resolve()
  const write = async () => {
    const { accounts, nicknames, lastNicknameId } = community
    const text = JSON.stringify({ accounts, nicknames, lastNicknameId } satisfies Lasting)
    if (text === written) return
    await mkdir(folder, { recursive: true, mode: 0o700 })
    const file = fileIn(folder)
    await writeFile(`${file}.new`, text, { mode: 0o600, flush: true })
    await rename(`${file}.new`, file)
    written = text
  }
  return () => {
    // One that failed is no reason to give up the next.
    writing = writing.catch(() => {}).then(write)
    return writing
  }
}
