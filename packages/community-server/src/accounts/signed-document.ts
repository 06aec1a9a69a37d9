import { shownBadges } from '../badges/badges.ts'
import { badgeRecord } from '../badges/catalog.ts'
import type { Community } from '../community.ts'
import type { Account } from '../lasting.ts'
import { signDocument } from './signing-key.ts'

/**
 * Proves an account to voice servers, together with the key that it names. Each of them gets to read it, so it says only
 * what everybody there may know.
 */
export async function signedDocument(
  { url }: Community,
  account: Account,
  loginKey: string | undefined,
): Promise<{ data: string; sign: string }> {
  const data = JSON.stringify({
    login_key: loginKey,
    user_id: account.id,
    user_name: account.username,
    is_staff: account.isStaff,
    is_premium: account.isPremium,
    badges: shownBadges(account).map((badge) => badgeRecord(url, badge)),
    data_age: Date.now(),
  })
  return { data, sign: await signDocument(data) }
}
