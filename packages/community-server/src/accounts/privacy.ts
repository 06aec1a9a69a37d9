import { glob, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Community } from '../community.ts'
import { formerFolderOf } from '../former-folder.ts'
import { accountCalled } from './accounts.ts'
import { createNames } from './names.ts'

// What the page /datenschutz promises: people learn what is kept of them, and have it deleted.

/** They lie beside the database, which has what others need of them. */
const OLDER_FILES = 'community{-copy.db,-damaged-*.db*,.json,.json.new,.json.moved}'

/** All but the marks by which a password, a login and a network are known again. Undefined where nobody has that name. */
export function showAccount(community: Community, username: string): object | undefined {
  const account = accountCalled(community, username)
  if (!account) return undefined
  const { passwordHash: _hash, places: _places, authKeys, ...shown } = account
  const nicknames = community.nicknames.values().filter(({ accountId }) => accountId === account.id)
  return {
    ...shown,
    devices: authKeys.map(({ device }) => device),
    nicknames: nicknames.map((entry) => ({ ...entry, lastUsedAt: new Date(entry.lastUsedAt) })).toArray(),
  }
}

/** Returns the username of the account that has gone. Undefined where nobody has that name. */
export async function deleteAccount(community: Community, username: string): Promise<string | undefined> {
  const account = accountCalled(community, username)
  if (!account) return undefined
  // These first: where it is cut short, the account is still there for the next time.
  for (const folder of [community.folder, formerFolderOf(community)])
    if (folder) for await (const name of glob(OLDER_FILES, { cwd: folder })) await rm(join(folder, name))

  const { accounts, nicknames } = community
  accounts.delete(account.id)
  for (const [name, { accountId }] of nicknames) if (accountId === account.id) nicknames.delete(name)
  community.names = createNames(accounts.values())
  await community.save()
  await community.clean()
  return account.username
}
