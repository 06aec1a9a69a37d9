import {
  type ForumAccount,
  forumDataAgeMs,
  forumIsExpired,
  readForumAccount,
} from '@brondal/forum-trust/document.ts'
import { verifyForumSignature } from '@brondal/forum-trust/keys.ts'
import { isLoginProven, loginKeyOf } from '@brondal/forum-trust/login-key.ts'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import type { Properties } from '../records/properties.ts'
import { shortText } from '../world/values.ts'
import { uniqueId } from './identity.ts'

export type AccountIdentity = { by: 'account'; uid: string; account: ForumAccount }

/** Older programs know no words for it, and the server does not know in which language people read theirs. */
const TOO_OLD =
  'Accounts need a newer version of this program here. Please update it. — Mit Konto kommst du hier nur mit einer neueren Version des Programms herein. Bitte aktualisiere es.'

const Flag = { staff: 2, premium: 4 }

/**
 * Reads the document of an account. It counts as soon as the forum's signature comes with it, and that of the login for
 * which it was made: every server that somebody visits has the first two.
 */
export function claimAccount(
  poke: (words: string) => void,
  document: string,
  challenge: string,
): (proof: Row) => AccountIdentity {
  const account = readForumAccount(document)
  if (!account || !Number.isSafeInteger(account.userId) || account.userId <= 0) {
    throw new Refusal('invalidHandshake')
  }
  return ({ proof = '', login_proof }) => {
    if (!verifyForumSignature(document, proof)) throw new Refusal('wrongProof')
    if (login_proof === undefined) {
      poke(TOO_OLD)
      throw new Refusal('loginUnproven')
    }
    const loginKey = loginKeyOf(document)
    if (!loginKey || forumDataAgeMs(document) === undefined || forumIsExpired(document)) {
      throw new Refusal('outdatedAccountData')
    }
    if (!isLoginProven(loginKey, challenge, login_proof)) throw new Refusal('wrongProof')
    // Whatever else changes about an account, it stays the same person.
    return { by: 'account', uid: uniqueId(`account ${account.userId}`), account }
  }
}

/** What others learn of the account. */
export function accountProperties({ userId, username, isStaff, isPremium }: ForumAccount): Properties {
  return {
    client_duderav_id: String(userId),
    client_duderav_name: shortText(username, 100),
    client_duderav_flags: String((isStaff ? Flag.staff : 0) + (isPremium ? Flag.premium : 0)),
  }
}
