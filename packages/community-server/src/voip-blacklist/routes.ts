/*
 * Hands out the whole blacklist with a tag made from its content, so that a client that already
 * holds this list gets a 304 without a body.
 */
import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { readKeptFile } from '@brondal/serving/kept-file.ts'
import {
  type VoipBlacklist,
  type VoipBlacklistResponseSchema,
  VoipBlacklistSchema,
} from '@brondal/shared/voip-blacklist/records.ts'
import type { z } from 'zod'
import { json, type Route } from '../http.ts'

export const voipBlacklistRoutes: Record<string, Route> = {
  /** Clients keep all of it, so that nobody here learns where they connect to. */
  'GET /api/voip-blacklist': async ({ community, headers }) => {
    const servers = await readBlacklist(community.folder)
    // The hash is taken of the parsed list, so other blanks or line breaks in the file leave the
    // tag as it is.
    const ETag = `"${createHash('sha1').update(JSON.stringify(servers)).digest('hex')}"`
    // The header may name several tags, or mark one as weak with `W/`, hence no plain comparison.
    if (headers['if-none-match']?.includes(ETag)) return { status: 304, headers: { ETag } }
    const answer = json({ ok: true, servers } satisfies z.infer<typeof VoipBlacklistResponseSchema>)
    return { ...answer, headers: { ...answer.headers, ETag } }
  },
}

/** Whoever runs this server writes it by hand. */
async function readBlacklist(folder: string | undefined): Promise<VoipBlacklist> {
  const read = (text: string) => VoipBlacklistSchema.parse(JSON.parse(text))
  // Without a folder, or when the file yields nothing, the list is empty.
  return (folder && (await readKeptFile(join(folder, 'voip-blacklist.json'), read))) || {}
}
