import { PRODUCT } from '@brondal/shared/product.ts'

/** Where the maker's pages are. */
const WEBSITE = `https://${PRODUCT.webDomain}`

export const MAKER = {
  website: WEBSITE,
  forum: `${WEBSITE}/forum/`,
  terms: `${WEBSITE}/agb`,
  privacy: `${WEBSITE}/datenschutz`,
  imprint: `${WEBSITE}/impressum`,
  support: `mailto:${PRODUCT.supportAddress}`,
} as const
