import type { ForumBadge } from '@brondal/shared/forum/records.ts'
import { communityUrl } from './community-url.ts'
import { numberOf, parseForumDocument } from './document.ts'

/** No account has as many. Whoever reads them compares them with each other. */
const MOST_BADGES = 1000

const FORUM_BADGE_IMAGE_EXTENSIONS = new Set(['png', 'jpg', 'jpeg', 'webp', 'gif', 'svg'])

export function forumBadgeImageUrl(id: number, extension?: string): string {
  return `${communityUrl()}/uploads/badges/badge-${id}.${writtenExtension(extension)}`
}

/** As the extension is written in addresses and in what clients tell each other: one of five, else "png". */
export function writtenExtension(extension: string | undefined): string {
  const known = normalizeBadgeExtension(extension) ?? 'png'
  return known === 'jpeg' ? 'jpg' : known
}

function normalizeBadgeExtension(extension: string | undefined): string | undefined {
  const text = extension?.trim().replace(/^\./, '').trim().toLowerCase() ?? ''
  return FORUM_BADGE_IMAGE_EXTENSIONS.has(text) ? text : undefined
}

export function badgeImageExtension(address: string): string {
  const [, extension] = /\.([a-z0-9]+)(?:$|[?#])/i.exec(address.trim()) ?? []
  return normalizeBadgeExtension(extension) ?? 'png'
}

/** The badges that a signed document names. */
export function parseForumBadgesFromData(forumData: string): ForumBadge[] {
  return parseForumBadges(parseForumDocument(forumData)?.badges)
}

export function parseForumBadges(raw: unknown): ForumBadge[] {
  return normalizeApiBadges(raw).map(toContractBadge)
}

/** Badges as the badge service writes them, which knows more of them than a document. */
export function normalizeApiBadges(raw: unknown): ForumBadge[] {
  return inOrderOfSlots((Array.isArray(raw) ? raw.slice(0, MOST_BADGES) : []).flatMap(readBadge))
}

/** What everybody may know of a badge. */
export function toContractBadge({ id, slug, name, imageUrl, slot }: ForumBadge): ForumBadge {
  return { id, ...(slug !== undefined && { slug }), name, imageUrl, ...(slot !== undefined && { slot }) }
}

/** Badges without a slot come last. */
function inOrderOfSlots(badges: ForumBadge[]): ForumBadge[] {
  const slotOf = ({ slot }: ForumBadge) => slot ?? Number.MAX_VALUE
  return badges.toSorted((a, b) => slotOf(a) - slotOf(b) || a.id - b.id)
}

/** What others see: the permanent badges, then the equipped ones, each once. */
export function mergeDisplayBadges(permanent: ForumBadge[], equipped: ForumBadge[]): ForumBadge[] {
  const shown = new Map<number, ForumBadge>()
  for (const badge of [...permanent, ...equipped]) if (!shown.has(badge.id)) shown.set(badge.id, badge)
  return [...shown.values()]
}

function readBadge(raw: unknown): ForumBadge[] {
  if (typeof raw !== 'object' || raw === null) return []
  const record = raw as Record<string, unknown>
  const id = numberOf(record.id)
  if (id === undefined || id <= 0) return []
  const slot = numberOf(record.slot)
  const slug = textOf(record.slug)
  const description = textOf(record.description)
  const redeemedAt = textOf(record.redeemed_at ?? record.redeemedAt)
  return [
    {
      id,
      name: textOf(record.name ?? record.slug)?.trim() || `Badge ${id}`,
      imageUrl: textOf(record.image_url ?? record.imageUrl)?.trim() || forumBadgeImageUrl(id),
      ...(slug !== undefined && { slug }),
      ...(slot !== undefined && slot > 0 && { slot }),
      ...(description !== undefined && { description }),
      ...(redeemedAt !== undefined && { redeemedAt }),
    },
  ]
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined
}
