/*
 * Lists and changes the server nicknames of a forum account through one JSON request that names
 * its action. Replies are read leniently: bad entries are dropped and bad limits replaced, so one
 * broken record doesn't cost the whole list.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import {
  type ServerNicknameCreate,
  type ServerNicknameEntry,
  ServerNicknameEntrySchema,
  type ServerNicknameList,
} from '@brondal/shared/server-nicknames/records.ts'
import { Failure } from '../i18n/failure.ts'
import { postJson, type Reply } from './reply.ts'

const MANAGE_TIMEOUT_MS = 8_000

const REFUSALS = {
  list: 'serverNicknames.notListed',
  create: 'serverNicknames.notCreated',
  update: 'serverNicknames.notUpdated',
  delete: 'serverNicknames.notDeleted',
} satisfies Record<string, TextKey>

/** Does something with the nicknames of a forum account, and answers all that it has then. */
export async function manageNicknames(
  authKey: string | null,
  action: keyof typeof REFUSALS,
  entry: Partial<ServerNicknameCreate & { id: number }> = {},
): Promise<ServerNicknameList> {
  // Without a key, nothing is sent.
  if (!authKey) throw new Failure('serverNicknames.needsLogin')
  const how = { authKey, withinMs: MANAGE_TIMEOUT_MS, refusal: REFUSALS[action] }
  const { targetType: target_type, ...fields } = entry
  const reply = await postJson({ action, target_type, ...fields }, how)
  // A change is followed by a second request for the list, with a time limit of its own. That call
  // reads its reply directly, so the recursion ends after one step.
  return action === 'list' ? readList(reply) : manageNicknames(authKey, 'list')
}

function readList({ items, max, expiry_days: expiryDays }: Reply): ServerNicknameList {
  return {
    items: (Array.isArray(items) ? items : []).flatMap(parseManagedEntry),
    max: isCount(max) ? max : 5,
    expiryDays: isCount(expiryDays) ? expiryDays : 30,
  }
}

/**
 * Zero, 2.5 and the text "5" all fail, and the fallbacks of 5 and 30 apply.
 */
const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) > 0

/** Nothing for a record that is none. */
function parseManagedEntry(record: unknown): ServerNicknameEntry[] {
  // Object turns null into an empty object, so taking it apart can't throw and the schema decides.
  const { id, nickname, host, port, ...more } = Object(record)
  // The spelling with an underscore wins; the other counts only where that is undefined.
  const { target_type: targetType = more.targetType, expires_at: expiresAt = more.expiresAt } = more
  const entry = ServerNicknameEntrySchema.safeParse({
    id: Number(id),
    nickname,
    host,
    port: Number(port),
    targetType: targetType === 'ip' ? 'ip' : 'domain',
    expiresAt: typeof expiresAt === 'string' ? expiresAt : undefined,
  })
  return entry.success ? [entry.data] : []
}
