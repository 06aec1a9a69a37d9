import { publicServer } from '@brondal/forum-trust/community-url.ts'
import type { Bookmark } from '@brondal/shared/bookmarks/records.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { uniqueBookmarkLabel } from './labels.ts'

type DefaultBookmark = Pick<Bookmark, 'label' | 'address' | 'nickname'>

/** The maker's public server, which everyone finds among their bookmarks as long as there is one. */
export const DEFAULT_BOOKMARK: DefaultBookmark = {
  label: `Official ${PRODUCT.brand} ]I[ Public Server -1-`,
  address: publicServer() ?? '',
  nickname: `Another ${PRODUCT.brand} user`,
}
/** The same server when the product still had its former name. */
export const LEGACY_DEFAULT_BOOKMARK: DefaultBookmark = {
  label: 'Official Quorvelle ]I[ Public Server -1-',
  address: 'voice.quorvelle.example',
  nickname: 'Another Quorvelle user',
}
const DEFAULT_BOOKMARK_ADDRESSES = [DEFAULT_BOOKMARK.address, LEGACY_DEFAULT_BOOKMARK.address]
/** Those that led nowhere, too: clients were packed without the address of a server. */
const FORMER_BOOKMARKS = [
  LEGACY_DEFAULT_BOOKMARK,
  { ...DEFAULT_BOOKMARK, address: `voice.${PRODUCT.webDomain}` },
  { ...DEFAULT_BOOKMARK, address: PRODUCT.publicServer },
].filter(({ address }) => address !== DEFAULT_BOOKMARK.address)

export function hasDefaultBookmark(bookmarks: Bookmark[]): boolean {
  return bookmarks.some(({ address }) => DEFAULT_BOOKMARK_ADDRESSES.includes(normalizedAddress(address)))
}

/** Moves the bookmark of the former public server over to the current one, and says whether there was one. */
export function migrateLegacyDefaultBookmark(bookmarks: Bookmark[]): boolean {
  const legacy = bookmarks.filter(({ label, address }) =>
    FORMER_BOOKMARKS.some(
      (former) => label === former.label && normalizedAddress(address) === former.address,
    ),
  )
  for (const bookmark of legacy) {
    const others = bookmarks.filter((other) => other !== bookmark).map(({ label }) => label)
    bookmark.label = uniqueBookmarkLabel(DEFAULT_BOOKMARK.label, others)
    bookmark.address = DEFAULT_BOOKMARK.address
    if (bookmark.nickname === LEGACY_DEFAULT_BOOKMARK.nickname) bookmark.nickname = DEFAULT_BOOKMARK.nickname
  }
  return legacy.length > 0
}

function normalizedAddress(address: string): string {
  return address.trim().toLowerCase()
}
