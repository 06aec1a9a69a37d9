/*
 * Fetches the public server list from the community service and checks it before anyone sees it. A
 * timeout, a status outside 200 to 299, an unreadable reply and a reply that reports failure each
 * become a Failure with its own text.
 */
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import {
  type WeblistServersResponse,
  WeblistServersResponseSchema,
} from '@brondal/shared/server-list/records.ts'
import { askCommunity, isTimeout } from '../community/ask.ts'
import { Failure } from '../i18n/failure.ts'

const TIMEOUT_MS = 12_000
const LONGEST_NAME = 200

/** The public servers as they are now. */
export async function listServers(): Promise<WeblistServersResponse> {
  // A blank variable counts as unset. Slashes at the end are dropped, as the path brings its own.
  const base = process.env.BRONDAL_WEBLIST_URL?.trim().replace(/\/+$/, '') || communityUrl()
  const address = `${base}/api/servers`
  const answer = await askCommunity('/api/servers', { base, withinMs: TIMEOUT_MS }).catch((error) => {
    throw isTimeout(error)
      ? new Failure('serverList.tooSlow', { seconds: TIMEOUT_MS / 1000, address })
      : error
  })
  const { status, text } = answer
  if (status < 200 || status > 299) throw new Failure('serverList.refused', { status, address })
  const list = readList(text)
  if (!list) throw new Failure('serverList.invalid', { address })
  if (!list.ok) throw new Failure('serverList.failed', { address })
  return list
}

function readList(text: string): WeblistServersResponse | undefined {
  try {
    const { servers, ...list } = WeblistServersResponseSchema.parse(JSON.parse(text))
    // People call their servers what they like.
    return { ...list, servers: servers.map((row) => ({ ...row, name: row.name.slice(0, LONGEST_NAME) })) }
  } catch {
    // Broken JSON and JSON of the wrong shape end alike, and the caller reports both as invalid.
    return undefined
  }
}
