import { createHash } from 'node:crypto'
import { networkOf } from '@brondal/serving/networks.ts'
import type { Account } from '../lasting.ts'

const MOST_PLACES = 20

/** The mark of the place, if somebody has shown there that the account is theirs. */
export function knownPlace(account: Account | undefined, address: string): string | undefined {
  return account?.places?.find((place) => place === markOf(account, address))
}

export function rememberPlace(account: Account, address: string): void {
  const mark = markOf(account, address)
  const { places = [] } = account
  if (places[0] === mark) return
  account.places = [mark, ...places.filter((place) => place !== mark)].slice(0, MOST_PLACES)
}

/** Enough to know a network again. The file names none. */
function markOf({ id }: Account, address: string): string {
  return createHash('sha256')
    .update(`${id} ${networkOf(address)}`)
    .digest('base64url')
    .slice(0, 12)
}
