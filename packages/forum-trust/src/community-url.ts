import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'

/** Only packed clients have it, from `npm run package`. It is empty in one that was packed for no community. */
export const COMMUNITY_URL_FILE = join(import.meta.dirname, '../community-url')

const packedUrl = readPackedUrl()
/** No network has such a name. Any other address, of this computer too, could be somebody's. */
const NOWHERE = 'https://community.invalid'

/** Where accounts, badges, server nicknames, the public server list and the news are found. */
export function communityUrl(): string {
  const url = process.env.BRONDAL_COMMUNITY_URL?.trim() || (packedUrl ?? PRODUCT.communityUrl)
  return url.replace(/\/+$/, '') || NOWHERE
}

/** Without one, a client offers nothing that could only come from there. */
export function hasCommunity(): boolean {
  return packedUrl !== '' || !!process.env.BRONDAL_COMMUNITY_URL?.trim()
}

/** The voice server where everyone is welcome runs beside the community server. */
export function publicServer(): string | undefined {
  return packedUrl === undefined ? PRODUCT.publicServer : URL.parse(packedUrl)?.hostname
}

function readPackedUrl(): string | undefined {
  try {
    return readFileSync(COMMUNITY_URL_FILE, 'utf8').trim()
  } catch {
    return undefined
  }
}
