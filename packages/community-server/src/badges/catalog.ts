export type Badge = {
  id: number
  slug: string
  name: string
  color: string
  /** Drawn white into a field of 24 by 24. */
  picture: string
  /** Nobody gets a badge without a code by themselves. */
  code?: string
}

export const BADGES: readonly Badge[] = [
  {
    id: 1,
    slug: 'early-bird',
    name: 'Early Bird',
    code: 'GOOD-MORNING',
    color: '#e08a00',
    picture:
      '<circle cx="12" cy="12" r="4"/><path d="M12 4v2m0 12v2m8-8h-2M6 12H4m13.7-5.7-1.4 1.4m-8.6 8.6-1.4 1.4m11.4 0-1.4-1.4M7.7 7.7 6.3 6.3"/>',
  },
  {
    id: 2,
    slug: 'night-owl',
    name: 'Night Owl',
    code: 'ONE-MORE-ROUND',
    color: '#4a4fb5',
    picture: '<path d="M18.5 14.2A7 7 0 0 1 9.8 5.5a7 7 0 1 0 8.7 8.7z"/>',
  },
  {
    id: 3,
    slug: 'good-listener',
    name: 'Good Listener',
    code: 'ALL-EARS',
    color: '#0b8a6a',
    picture:
      '<path fill="none" d="M5.5 15v-3a6.5 6.5 0 0 1 13 0v3"/><rect x="5" y="13" width="3" height="5" rx="1"/><rect x="16" y="13" width="3" height="5" rx="1"/>',
  },
  {
    id: 4,
    slug: 'storyteller',
    name: 'Storyteller',
    code: 'ONCE-UPON-A-TIME',
    color: '#b8336a',
    picture: '<path d="M6 6h12v9h-6l-4 3.5V15H6z"/>',
  },
  {
    id: 5,
    slug: 'green-thumb',
    name: 'Green Thumb',
    code: 'PLEASE-WATER-ME',
    color: '#4c8c2b',
    picture:
      '<path d="M12 12C12 8 9.5 6 5.5 6c0 4 2.5 6 6.5 6zm0 2c0-3.5 2.5-5.5 6.5-5.5 0 4-2.5 5.5-6.5 5.500z"/><path d="M12 12v7"/>',
  },
  {
    id: 6,
    slug: 'mountaineer',
    name: 'Mountaineer',
    code: 'TO-THE-TOP',
    color: '#47708f',
    picture: '<path d="M4.5 17.5 10 8l3 5 1.5-2.5 5 7z"/>',
  },
  {
    id: 7,
    slug: 'brondal-team',
    name: 'Brondal Team',
    color: '#c0392b',
    picture: '<path d="m12 5 2.1 4.6 5 .5-3.7 3.4 1 5L12 16l-4.4 2.5 1-5-3.7-3.4 5-.5z"/>',
  },
]

export const TEAM_BADGE = BADGES.find(({ slug }) => slug === 'brondal-team')!

export function badgeImage({ color, picture }: Badge): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" width="64" height="64"><circle cx="12" cy="12" r="12" fill="${color}"/><g fill="#fff" stroke="#fff" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round">${picture}</g></svg>`
}

/** As clients read a badge. */
export function badgeRecord(url: string, { id, slug, name }: Badge) {
  return { id, slug, name, image_url: `${url}/uploads/badges/badge-${id}.svg` }
}
