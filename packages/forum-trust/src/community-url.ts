import { PRODUCT } from '@brondal/shared/product.ts'

/** Where accounts, badges, server nicknames, the public server list and the news are found. */
export function communityUrl(): string {
  return (process.env.BRONDAL_COMMUNITY_URL?.trim() || PRODUCT.communityUrl).replace(/\/+$/, '')
}
