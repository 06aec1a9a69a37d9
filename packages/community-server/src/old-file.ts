import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { record } from '@brondal/serving/records/record.ts'
import { lockFile } from '@brondal/shell/system/single-instance.ts'
import { type Account, type Lasting, LONGEST_HOST, type Nickname } from './lasting.ts'

/** What a server has kept that had no database yet. */
export function readOld(text: string): Lasting {
  const { accounts, nicknames = [] } = JSON.parse(text) as { accounts?: Account[]; nicknames?: Nickname[] }
  if (!Array.isArray(accounts)) throw new Error('There are no accounts in it')
  // Older servers took hosts of any length.
  const short = nicknames.filter(({ host }) => host.length <= LONGEST_HOST)
  return {
    accounts: new Map(accounts.map((account) => [account.id, record(account)])),
    nicknames: new Map(short.map((entry) => [entry.nickname.toLowerCase(), record(entry)])),
  }
}

/** A server that has no database goes on with its file, and what it keeps from now on would be lost. */
export function mustHaveEnded(folder: string): void {
  const file = join(folder, 'server.lock')
  const release = existsSync(file) ? lockFile(file) : () => {}
  if (!release) throw Object.assign(new Error(`Another server has the folder ${folder}.`), { code: 'EBUSY' })
  release()
}
