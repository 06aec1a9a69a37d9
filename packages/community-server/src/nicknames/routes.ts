import {
  ServerNicknameCreateSchema,
  ServerNicknameTargetTypeSchema,
} from '@brondal/shared/server-nicknames/records.ts'
import { z } from 'zod'
import { mustHaveAccount } from '../auth-keys.ts'
import { authKeyOf, json, type Route, readJson } from '../http.ts'
import {
  createNickname,
  deleteNickname,
  EXPIRY_DAYS,
  expiresAt,
  MOST_NICKNAMES,
  nicknameDirectory,
  nicknamesOf,
  touchNickname,
  updateNickname,
} from './nicknames.ts'

const Target = ServerNicknameCreateSchema.omit({ targetType: true }).extend({
  target_type: ServerNicknameTargetTypeSchema,
})
const NicknameRequest = z.discriminatedUnion('action', [
  z.object({ action: z.literal('touch'), nickname: z.string() }),
  z.object({ action: z.literal('list') }),
  Target.extend({ action: z.literal('create') }),
  Target.extend({ action: z.literal('update'), id: z.number() }),
  z.object({ action: z.literal('delete'), id: z.number() }),
])

export const nicknameRoutes: Record<string, Route> = {
  'GET /api/server-nickname.php': ({ community, headers }) => {
    const { answer, etag } = nicknameDirectory(community)
    const ETag = `"${etag}"`
    if (headers['if-none-match']?.includes(ETag)) return { status: 304, headers: { ETag } }
    return { ...answer, headers: { ...answer.headers, ETag } }
  },

  'POST /api/server-nickname.php': (ask) => {
    const { community } = ask
    const request = readJson(ask, NicknameRequest)
    if (request.action === 'touch') {
      touchNickname(community, request.nickname)
      return json({ ok: true })
    }
    const account = mustHaveAccount(community, authKeyOf(ask))
    if (request.action === 'delete') deleteNickname(community, account, request.id)
    else if (request.action !== 'list') {
      const wanted = { ...request, targetType: request.target_type }
      if (request.action === 'create') createNickname(community, account, wanted)
      else updateNickname(community, account, request.id, wanted)
    }
    const items = nicknamesOf(community, account).map((entry) => ({
      id: entry.id,
      nickname: entry.nickname,
      target_type: entry.targetType,
      host: entry.host,
      port: entry.port,
      expires_at: expiresAt(entry),
    }))
    return json({ ok: true, items, max: MOST_NICKNAMES, expiry_days: EXPIRY_DAYS })
  },
}
