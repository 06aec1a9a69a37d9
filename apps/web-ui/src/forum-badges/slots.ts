import { isPermanentTeamBadge } from '@brondal/forum-trust/team-badge.ts'
import type { ForumBadge, ForumBadgesState } from '@brondal/shared/forum/records.ts'

/** What people wear, by place. */
export type Slots = readonly (ForumBadge | null)[]

/** As many ids as the main process takes. */
const MOST_SLOTS = 8

/** The slots as the account has them now. */
export function slotsOf({ badges, permanentBadges, equipMax }: ForumBadgesState): Slots {
  const equipped = without(badges, permanentBadges).toSorted(
    (one, other) => (one.slot ?? 99) - (other.slot ?? 99) || one.id - other.id,
  )
  return Array.from({ length: Math.min(equipMax, MOST_SLOTS) }, (_, index) => equipped[index] ?? null)
}

/** What people could still put into a slot. */
export function availableBadges({ owned, permanentBadges }: ForumBadgesState, slots: Slots): ForumBadge[] {
  return without(owned, [...permanentBadges, ...worn(slots)]).filter((badge) => !isPermanentTeamBadge(badge))
}

export const worn = (slots: Slots): ForumBadge[] => slots.filter((badge) => badge !== null)

/** With all slots full, nothing changes. */
export function placeInFirstEmpty(slots: Slots, badge: ForumBadge): Slots {
  const empty = slots.indexOf(null)
  return empty < 0 ? slots : slots.with(empty, badge)
}

/** A badge that comes from another slot leaves there what it finds here. */
export function placeInSlot(slots: Slots, index: number, badge: ForumBadge): Slots {
  const from = slots.findIndex((other) => other?.id === badge.id)
  const moved = from < 0 ? slots : slots.with(from, slots[index] ?? null)
  return moved.with(index, badge)
}

const without = (badges: ForumBadge[], others: ForumBadge[]) =>
  badges.filter(({ id }) => !others.some((other) => other.id === id))
