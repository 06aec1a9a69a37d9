import { record } from '@brondal/serving/records/record.ts'
import { type Account, type Lasting, LONGEST_HOST, type Nickname } from './community.ts'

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
