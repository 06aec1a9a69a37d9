import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'
import type { Community } from './community.ts'
import type { Account } from './lasting.ts'
import { Refusal } from './refusal.ts'

const MOST_DEVICES = 50

/** Each device has one key, which its next login replaces. */
export function newAuthKey(account: Account, device: string): string {
  const key = `${account.id}.${randomBytes(32).toString('base64url')}`
  const others = account.authKeys.filter((kept) => kept.device !== device)
  account.authKeys = [...others, { device, hash: hashOf(key) }].slice(-MOST_DEVICES)
  return key
}

export function accountWithKey({ accounts }: Community, authKey: string): Account | undefined {
  const account = accounts.get(Number(authKey.split('.', 1)[0]))
  const hash = Buffer.from(hashOf(authKey))
  return account?.authKeys.some((kept) => timingSafeEqual(Buffer.from(kept.hash), hash)) ? account : undefined
}

export function mustHaveAccount(community: Community, authKey: string): Account {
  const account = accountWithKey(community, authKey)
  if (!account) throw new Refusal('request.loginNeeded', undefined, 401)
  return account
}

function hashOf(key: string): string {
  return createHash('sha256').update(key).digest('base64')
}
