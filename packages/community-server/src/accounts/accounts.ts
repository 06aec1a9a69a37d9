import { randomBytes, randomInt } from 'node:crypto'
import { lookOf } from '@brondal/serving/look-alikes.ts'
import { record } from '@brondal/serving/records/record.ts'
import { ownText } from '@brondal/shared/own-text.ts'
import type { Community } from '../community.ts'
import type { Account } from '../lasting.ts'
import { Refusal } from '../refusal.ts'
import { inOneForm, passwordFits, passwordHash } from './passwords.ts'
import { knownPlace, rememberPlace } from './places.ts'

export type NewAccount = { username: string; password: string; email?: string }

/**
 * Some letters cannot be seen, and with them anybody could look like somebody else. Joiners have their place behind the
 * vowels and signs of many scripts, and between Arabic letters. A dot parts the syllables of Tibetan words.
 */
const NAME =
  /^(?!\p{M})(?:[[\p{L}\p{M}\p{N}._\-\u0F0B]--\p{Default_Ignorable_Code_Point}]|(?<=[\p{M}\p{scx=Arab}])[\u200C\u200D]){2,30}$/v

export async function openAccount(
  community: Community,
  wanted: NewAccount,
  address: string,
): Promise<Account> {
  const username = inOneForm(wanted.username).trim()
  const email = wanted.email?.trim() ?? ''
  const { password } = wanted
  if (!NAME.test(username) || !lookOf(username)) throw new Refusal('account.nameInvalid')
  if (email && !/^[^\s@]{1,64}@[^\s@]{1,190}$/.test(email)) throw new Refusal('account.emailInvalid')
  if (password.length < 8) throw new Refusal('account.passwordShort')
  if (password.length > 200) throw new Refusal('account.passwordLong')
  const hash = await passwordHash(password)
  // Only now, since somebody else may have taken the name meanwhile.
  const taken = community.names.find(username)
  if (taken) {
    // A double click asks twice, and people see the second answer.
    const guess = community.attempts.guess(idOf(taken), address)
    if (!guess || !(await passwordFits(password, taken.passwordHash))) throw new Refusal('account.nameTaken')
    guess.takeBack()
    return taken
  }
  if (community.names.hasDouble(username)) throw new Refusal('account.nameAlike')
  if (community.names.find(email)) throw new Refusal('account.emailTaken')
  if (!community.attempts.newAccounts(address).spend()) throw new Refusal('account.tooManyNew')

  const account = record<Account>({
    id: newId(community),
    username: ownText(username),
    email: ownText(email),
    passwordHash: hash,
    authKeys: [],
    isStaff: false,
    isPremium: false,
    badges: [],
    equipped: [],
  })
  rememberPlace(account, address)
  addAccount(community, account)
  return account
}

export function addAccount({ accounts, names }: Community, account: Account): void {
  accounts.set(account.id, account)
  names.add(account)
}

export const accountCalled = ({ names }: Community, name: string) => names.find(inOneForm(name).trim())

/** For whoever has forgotten theirs, or told it. Undefined where nobody has that name. */
export async function newPassword(community: Community, username: string): Promise<string | undefined> {
  const account = accountCalled(community, username)
  if (!account) return undefined
  const password = randomBytes(9).toString('base64url')
  account.passwordHash = await passwordHash(password)
  // Who has logged in with the old one may be somebody else.
  account.authKeys = []
  return password
}

/** People log in with their username or their e-mail address. */
export function accountWithPassword(
  community: Community,
  username: string,
  password: string,
  address: string,
): Promise<Account> {
  const { attempts, url } = community
  const name = inOneForm(username).trim()
  const account = community.names.find(name)
  const place = knownPlace(account, address)
  const check = async () => {
    // Nobody has a longer one, and guesses are remembered by it.
    if (name.length > 255) throw new Refusal('account.wrongLogin', { url })
    const guess = attempts.guess(account ? idOf(account) : name.toLowerCase(), address, place)
    if (!guess) throw new Refusal('account.tooManyAttempts')
    // A name that nobody has takes as long as a wrong password.
    const fits = await passwordFits(password, account?.passwordHash)
    if (!account || !fits) throw new Refusal('account.wrongLogin', { url })
    guess.takeBack()
    rememberPlace(account, address)
    return account
  }
  return attempts.inTurn(address, check, place)
}

const idOf = ({ id }: Account) => `#${id}`

/** Drawn, since voice servers know people by it, and every community server of a checkout signs with the same key. */
function newId(community: Community): number {
  const id = randomInt(1, 2 ** 47)
  return community.accounts.has(id) ? newId(community) : id
}
