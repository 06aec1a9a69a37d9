/*
 * Lists, adds, replaces and lifts the bans of the connected server by sending commands through the
 * session's service. What the server tells goes through readBan, which turns the text fields of a
 * row into one entry. Editing is put together from the other functions: it compares the ids from
 * before and after the new ban, and only then deletes the old one.
 */
import type { AddBanRequest, BanEntry, EditBanRequest } from '@brondal/shared/bans/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import { commandErrorId } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { Session } from '../../session/session.ts'

const EMPTY_OR_UNCHANGED = 1282

/** Whom a ban keeps out, why and for how long. */
export type Ban = Omit<AddBanRequest, 'connectionId'>

export async function listBans({ service }: Session): Promise<BanEntry[]> {
  const rows = await service.execCommandCollectingNotifies(
    'banlist',
    {},
    { notifications: ['notifybanlist'], timeoutMs: 12_000 },
  )
  // A row without a usable id got -1 from readBan and is dropped here, because a ban can be edited
  // or deleted only by its id.
  return rows.map(readBan).filter(({ banId }) => banId >= 0)
}

/**
 * Some fields come under two names, and the second counts where the first is missing. Empty texts
 * become undefined through `||`, and so does a creation time of 0, while a duration of 0 stays 0.
 */
function readBan(row: NotifyRow): BanEntry {
  return {
    banId: parseInteger(row.banid ?? row.ban_id, -1),
    name: row.name || undefined,
    uid: row.uid || undefined,
    ip: row.ip || undefined,
    lastNickname: row.lastnickname || undefined,
    reason: row.reason ?? row.banreason ?? '',
    invokerName: row.invokername || undefined,
    invokerUid: row.invokeruid || undefined,
    created: parseInteger(row.created, 0) || undefined,
    durationSeconds: parseInteger(row.duration ?? row.time, 0),
  }
}

export async function addBan({ service }: Session, ban: Ban): Promise<void> {
  const client = service.requireConnectedClient()
  const targets = given({ name: ban.name, uid: ban.uid, ip: ban.ip })
  if (Object.keys(targets).length === 0) throw new Failure('bans.needTarget')
  // Whole seconds, and never below 0: 90.7 becomes 90, and -5 becomes 0.
  const time = Math.max(0, Math.floor(ban.durationSeconds))
  await client.execCommand('banadd', { ...targets, ...given({ banreason: ban.reason }), time })
  service.pushEvent(t('clientDb.banned'), 'info')
}

/** Without the blank ones. */
function given(texts: Record<string, string | undefined>): Record<string, string> {
  // The default gives trim a text where the value is undefined. ' Ada ' becomes 'Ada', while '  '
  // becomes '' and is filtered out below.
  const trimmed = Object.entries(texts).map(([key, text = '']) => [key, text.trim()])
  return Object.fromEntries(trimmed.filter(([, text]) => text))
}

/** Servers cannot change a ban. The new one comes first, so that nobody slips in between. */
export async function editBan(session: Session, { banId, ...ban }: EditBanRequest): Promise<void> {
  const before = new Set(await listBanIds(session))
  // Somebody has lifted it while people were editing.
  if (!before.has(banId)) throw new Failure('serverError.noSuchBan')
  try {
    await addBan(session, ban)
  } catch (error) {
    // On this error the old ban stays and people get a warning. Other errors go on to the caller,
    // also before anything is deleted.
    if (commandErrorId(error) !== EMPTY_OR_UNCHANGED) throw error
    session.service.pushEvent(t('bans.unchanged', { id: banId }), 'warn')
    return
  }
  const after = await listBanIds(session)
  // Editing 3 with 3 and 5 before: if 3, 5 and 8 come back, 8 is new and 3 is deleted. With 5 and
  // 8, the old one has gone already. With 3 and 5, nothing new has come, so 3 stays.
  const hasNewBan = after.some((id) => !before.has(id))
  if (hasNewBan && after.includes(banId)) await deleteBan(session, banId)
}

const listBanIds = async (session: Session) => (await listBans(session)).map(({ banId }) => banId)

export async function deleteBan({ service }: Session, banId: number): Promise<void> {
  await service.requireConnectedClient().execCommand('bandel', { banid: banId })
  service.pushEvent(t('bans.deleted', { id: banId }), 'info')
}
