import { existsSync } from 'node:fs'
import { rename } from 'node:fs/promises'
import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'
import { type Community, fileIn, openCommunity } from './community.ts'

/** The community server of `npm start` once had a folder of its own. Whoever has an account there keeps it. */
export async function takeOverFormer(community: Community, log: (text: string) => void): Promise<void> {
  const userData = process.env.BRD_USER_DATA_DIR?.trim() || getPath('userData', () => PRODUCT.name)
  const folder = join(userData, 'community-server')
  if (!existsSync(fileIn(folder))) return
  const former = await openCommunity(folder, log)
  try {
    addAccounts(community, former, log)
    await community.save()
    await rename(fileIn(folder), `${fileIn(folder)}.moved`)
    for (const name of ['reports', 'voip-blacklist.json']) {
      const [from, to] = [join(folder, name), join(community.folder!, name)]
      if (existsSync(from) && !existsSync(to)) await rename(from, to)
    }
  } finally {
    former.release()
  }
}

function addAccounts(community: Community, former: Community, log: (text: string) => void): void {
  const { accounts, nicknames } = community
  // Ids are drawn: the same one is the same account, from a start that was cut short.
  const known = new Set(accounts.map(({ id }) => id))
  for (const account of former.accounts) {
    if (known.has(account.id)) continue
    const { username } = account
    // People log in by their name, and the server for friends may have had one of that name all the time.
    const isTaken = () => accounts.some((other) => isSame(other.username, account.username))
    for (let count = 2; isTaken(); count++) account.username = `${username}_${count}`
    accounts.push(account)
    if (username !== account.username)
      log(`There were two accounts "${username}". The one of npm start is called "${account.username}" now.`)
  }
  for (const entry of former.nicknames) {
    if (known.has(entry.accountId) || nicknames.some(({ nickname }) => isSame(nickname, entry.nickname)))
      continue
    community.lastNicknameId += 1
    nicknames.push({ ...entry, id: community.lastNicknameId })
  }
}

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
