import type { Account } from '../lasting.ts'
import { Refusal } from '../refusal.ts'
import { BADGES, type Badge, TEAM_BADGE } from './catalog.ts'

type ShownBadge = Badge & { slot?: number }

export function slotsOf({ isPremium }: Account): number {
  return isPremium ? 5 : 3
}

export function ownedBadges({ badges, isStaff }: Account): (Badge & { redeemedAt?: string })[] {
  const redeemed = badges.flatMap(({ id, redeemedAt }) => {
    const badge = BADGES.find((one) => one.id === id)
    return badge ? { ...badge, redeemedAt } : []
  })
  return isStaff ? [TEAM_BADGE, ...redeemed] : redeemed
}

/** What others see. The badge of the team takes no slot. */
export function shownBadges(account: Account): ShownBadge[] {
  const owned = ownedBadges(account)
  const equipped = account.equipped.slice(0, slotsOf(account)).flatMap((id, position) => {
    const badge = owned.find((one) => one.id === id)
    return badge ? { ...badge, slot: position + 1 } : []
  })
  return account.isStaff ? [TEAM_BADGE, ...equipped] : equipped
}

/** Shows the badge at once if a slot is free. */
export function redeemCode(account: Account, code: string): Badge {
  const typed = code.trim().toUpperCase()
  const badge = BADGES.find((one) => one.code === typed)
  if (!badge) throw new Refusal('account.codeUnknown')
  if (account.badges.some(({ id }) => id === badge.id)) {
    throw new Refusal('account.codeUsed', { badge: badge.name })
  }
  giveBadge(account, badge)
  return badge
}

export function giveBadge(account: Account, { id }: Badge): void {
  account.badges = [...account.badges, { id, redeemedAt: new Date().toISOString() }]
  if (account.equipped.length < slotsOf(account)) account.equipped = [...account.equipped, id]
}

export function equipBadges(account: Account, ids: number[]): void {
  const own = new Set(account.badges.map(({ id }) => id))
  const wanted = [...new Set(ids)].filter((id) => id !== TEAM_BADGE.id)
  if (wanted.some((id) => !own.has(id))) throw new Refusal('account.badgeForeign')
  account.equipped = wanted.slice(0, slotsOf(account))
}
