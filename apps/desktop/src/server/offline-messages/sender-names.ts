import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** Whoever writes under a thousand identities keeps nobody waiting for the list. */
const MOST_ASKED_AT_ONCE = 50

const namesOf = keptForConnection(() => new Map<string, string>())

/** What the server calls these people, by their unique ids. Whom it does not know has no name here. */
export async function resolveSenderNames(
  session: Session,
  uniqueIds: string[],
): Promise<ReadonlyMap<string, string>> {
  const names = namesOf(session)
  const unknown = new Set(uniqueIds.filter((uid) => uid && !names.has(uid)))
  for (const uid of [...unknown].slice(0, MOST_ASKED_AT_ONCE)) {
    const name = await askForName(session, uid).catch(() => undefined)
    if (name) names.set(uid, name)
  }
  return names
}

async function askForName({ service }: Session, uid: string): Promise<string | undefined> {
  const options = { notifications: ['notifyclientnamefromuid'], timeoutMs: 8_000 }
  const rows = await service.execCommandCollectingNotifies('clientgetnamefromuid', { cluid: uid }, options)
  const row = rows.find(({ cluid }) => cluid === uid) ?? rows[0]
  return row?.name || row?.client_nickname
}
