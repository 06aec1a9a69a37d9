import { existsSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import { join } from 'node:path'
import { readKeptFile } from '@brondal/serving/kept-file.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'
import { addAccount } from './accounts/accounts.ts'
import type { Community } from './community.ts'
import type { Lasting } from './lasting.ts'
import { readOld } from './old-file.ts'

/** The community server of `npm start` once had a folder of its own. Now all have this one, unless people name another. */
export function formerFolderOf({ folder }: Community): string | undefined {
  if (folder !== ownFolder('community server')) return undefined
  const userData = process.env.BRD_USER_DATA_DIR?.trim() || getPath('userData', () => PRODUCT.name)
  return join(userData, 'community-server')
}

/** Whoever has an account there keeps it. */
export async function takeOverFormer(community: Community, log: (text: string) => void): Promise<void> {
  const folder = formerFolderOf(community)
  if (!folder) return
  const file = join(folder, 'community.json')
  const former = await readKeptFile(file, readOld)
  if (!former) return
  addAccounts(community, former, log)
  await community.save()
  for (const name of ['reports', 'voip-blacklist.json']) {
    const [from, to] = [join(folder, name), join(community.folder!, name)]
    if (existsSync(from) && !existsSync(to)) await rename(from, to)
  }
  // Last, so that a start that was cut short begins again.
  await rename(file, `${file}.moved`)
}

function addAccounts(community: Community, former: Lasting, log: (text: string) => void): void {
  const { accounts, nicknames, names } = community
  // Ids are drawn: the same one is the same account, from a start that was cut short.
  const known = new Set(accounts.keys())
  for (const account of former.accounts.values()) {
    if (known.has(account.id)) continue
    const { username } = account
    // People log in by their name, and the server for friends may have had one of that name all the time.
    for (let count = 2; names.find(account.username); count++) account.username = `${username}_${count}`
    addAccount(community, account)
    if (username !== account.username)
      log(`There were two accounts "${username}". The one of npm start is called "${account.username}" now.`)
  }
  for (const [name, entry] of former.nicknames)
    if (!known.has(entry.accountId) && !nicknames.has(name)) nicknames.set(name, entry)
}
