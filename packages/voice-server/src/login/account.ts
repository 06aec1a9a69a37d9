import {
  type ForumAccount,
  forumDataAgeMs,
  forumIsExpired,
  readForumAccount,
} from '@brondal/forum-trust/document.ts'
import { verifyForumSignature } from '@brondal/forum-trust/keys.ts'
import { Refusal } from '../errors.ts'
import { shortText } from '../world/values.ts'
import type { Properties } from '../world/world.ts'
import { uniqueId } from './identity.ts'

export type AccountIdentity = { by: 'account'; uid: string; account: ForumAccount }

const Flag = { staff: 2, premium: 4 }

/**
 * Reads the document of an account, which counts as soon as the forum's signature comes with it. Together they let
 * anybody in as that person, so neither is kept, logged or told.
 */
export function claimAccount(document: string): (proof: string) => AccountIdentity {
  const account = readForumAccount(document)
  if (!account || !Number.isSafeInteger(account.userId) || account.userId <= 0) {
    throw new Refusal('invalidHandshake')
  }
  return (proof) => {
    if (!verifyForumSignature(document, proof)) throw new Refusal('wrongProof')
    if (forumDataAgeMs(document) === undefined || forumIsExpired(document)) {
      throw new Refusal('outdatedAccountData')
    }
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
