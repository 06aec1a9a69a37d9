import { z } from 'zod'
import { mustHaveAccount } from '../auth-keys.ts'
import type { Community } from '../community.ts'
import { authKeyOf, json, type Route, readJson } from '../http.ts'
import type { Account } from '../lasting.ts'
import { equipBadges, ownedBadges, redeemCode, shownBadges, slotsOf } from './badges.ts'
import { BADGES, badgeImage, badgeRecord } from './catalog.ts'

const BadgeRequest = z.discriminatedUnion('action', [
  z.object({ action: z.literal('sync') }),
  z.object({ action: z.literal('redeem'), code: z.string() }),
  z.object({ action: z.literal('equip'), badge_ids: z.array(z.number()).max(100) }),
])

export const badgeRoutes: Record<string, Route> = {
  'POST /api/badges.php': (ask) => {
    const { community } = ask
    const account = mustHaveAccount(community, authKeyOf(ask))
    const request = readJson(ask, BadgeRequest)
    if (request.action === 'equip') equipBadges(account, request.badge_ids)
    const redeemed = request.action === 'redeem' ? redeemCode(account, request.code) : undefined
    return json({
      ...badgesOf(community, account),
      ...(redeemed && { redeemed: badgeRecord(community.url, redeemed) }),
    })
  },

  ...Object.fromEntries(
    BADGES.map((badge): [string, Route] => [
      `GET /uploads/badges/badge-${badge.id}.svg`,
      () => ({
        headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' },
        body: badgeImage(badge),
      }),
    ]),
  ),
}

function badgesOf({ url }: Community, account: Account) {
  return {
    ok: true,
    badges: shownBadges(account).map((badge) => ({ ...badgeRecord(url, badge), slot: badge.slot })),
    owned: ownedBadges(account).map((badge) => ({
      ...badgeRecord(url, badge),
      redeemed_at: badge.redeemedAt,
    })),
    equip_max: slotsOf(account),
  }
}
