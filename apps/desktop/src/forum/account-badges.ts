import { mergeDisplayBadges, normalizeApiBadges, toContractBadge } from '@brondal/forum-trust/badges.ts'
import { numberOf } from '@brondal/forum-trust/document.ts'
import { isPermanentTeamBadge } from '@brondal/forum-trust/team-badge.ts'
import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import type { Answer } from './auth-response.ts'

const USUAL_SLOTS = 3

/** The badges of an account. */
export type AccountBadges = {
  owned: ForumBadge[]
  /** Always shown. They take no slot. */
  permanentBadges: ForumBadge[]
  /** In the order that people have chosen. */
  equipped: ForumBadge[]
  equipMax: number
}

/** What others see. */
export const displayBadges = ({ permanentBadges, equipped }: AccountBadges): ForumBadge[] =>
  mergeDisplayBadges(permanentBadges, equipped)

/** The signed document names only the badges that are shown. What is known of the others stays. */
export function badgesOfDocument(badges: ForumBadge[] = [], known?: AccountBadges): AccountBadges {
  const shown = badges.map(toContractBadge)
  return {
    owned: mergeDisplayBadges(known?.owned ?? [], shown),
    permanentBadges: shown.filter(isPermanentTeamBadge),
    equipped: shown.filter((badge) => !isPermanentTeamBadge(badge)),
    equipMax: known?.equipMax ?? USUAL_SLOTS,
  }
}

/** What the badge service has answered. */
export function badgesOfAnswer(answer: Answer, known: AccountBadges, isStaff: boolean): AccountBadges {
  const shown = normalizeApiBadges(answer.badges)
  const told = normalizeApiBadges(answer.owned)
  const owned = [told, known.owned, shown].find(({ length }) => length > 0) ?? []
  const slots = numberOf(answer.equip_max ?? answer.equipMax ?? known.equipMax) || USUAL_SLOTS
  const equipMax = Math.max(1, Math.floor(slots))
  const shownOfTeam = shown.filter(isPermanentTeamBadge)
  const permanentBadges =
    shownOfTeam.length > 0 || !isStaff ? shownOfTeam : owned.filter(isPermanentTeamBadge)
  const equipped = withoutThose(shown, permanentBadges).slice(0, equipMax)
  return { owned, permanentBadges, equipped, equipMax }
}

/** The badge that a code has just given. */
export const redeemedBadge = ({ redeemed }: Answer): ForumBadge | undefined =>
  normalizeApiBadges(Array.isArray(redeemed) ? redeemed : [redeemed])[0]

/** Of the badges that people have put into slots, those that the forum takes. */
export const equippableIds = (ids: number[], { permanentBadges, equipMax }: AccountBadges): number[] =>
  ids.filter((id) => !permanentBadges.some((badge) => badge.id === id)).slice(0, equipMax)

/** In the slots that people have chosen, whatever order the service tells them in. */
export function withEquipped(badges: AccountBadges, ids: number[]): AccountBadges {
  const known = new Map([...badges.owned, ...displayBadges(badges)].map((badge) => [badge.id, badge]))
  const equipped = ids.flatMap((id, index) => {
    const badge = known.get(id)
    return badge ? { ...badge, slot: index + 1 } : []
  })
  return { ...badges, equipped }
}

const withoutThose = (badges: ForumBadge[], others: ForumBadge[]) =>
  badges.filter(({ id }) => !others.some((other) => other.id === id))
