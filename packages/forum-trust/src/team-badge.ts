import type { ForumBadge } from '@brondal/shared/forum/records.ts'

/** The badges of the team are always shown, and take no slot. */
export function isPermanentTeamBadge({ slug = '', name }: Pick<ForumBadge, 'slug' | 'name'>): boolean {
  return /\b(?:team|staff|stuff)\b|(?:brd|brondal|bro)[-_ ]?team/.test(`${slug} ${name}`.toLowerCase())
}
