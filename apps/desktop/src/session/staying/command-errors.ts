/*
 * Decides what becomes of a server error that no command is waiting for. While connecting, it can
 * only fail the connect; once connected, it may end a whisper, sound and log a missing permission,
 * or become a line in the event log. Routine answers and those that arrive during
 * withSuppressedCommandErrors are dropped. The order of the checks matters, since the first that
 * fits settles the error.
 */
import { t } from '../../i18n/app-locale.ts'
import {
  describeMissingServerFile,
  ERROR_INSUFFICIENT_PERMISSIONS,
  normalizeErrorParams,
} from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { readServerError, type ServerError, serverFailure } from '../../protocol/server-errors.ts'
import type { SessionCore } from '../core.ts'
import { pushEvent } from '../event-log/log.ts'
import { logInsufficientPermission } from '../event-log/permission-notice.ts'
import { keptForTab } from '../kept.ts'
import { failConnect, isConnectingWithForum } from '../leaving/running-connect.ts'
import type { Session } from '../session.ts'
import { emitSound } from '../sounds/emit.ts'
import { handshakeError } from './handshake-errors.ts'

const NO_WHISPER_TARGETS = 1804
/** Answers that belong to the daily life of a connection. */
const ROUTINE_ERRORS = [0, 256, 795, 1281, 1282, 1283, 1795, 1796, NO_WHISPER_TARGETS, 4864]

/**
 * A count rather than a flag, so that when two suppressed actions overlap, the end of the first
 * does not lift the silence of the second.
 */
const suppressionsOf = keptForTab(() => ({ count: 0 }))

/** What fails meanwhile is no news for people. */
export async function withSuppressedCommandErrors<Result>(
  session: Session,
  action: () => Promise<Result>,
): Promise<Result> {
  const suppressions = suppressionsOf(session)
  suppressions.count += 1
  try {
    return await action()
  } finally {
    // Runs after a failure too; otherwise one rejected action would silence the tab's errors for
    // good.
    suppressions.count -= 1
  }
}

/** An error of the server that answers none of the commands that we wait for. */
export function handleCommandError(session: SessionCore, raw: NotifyRow): void {
  const { state } = session.model
  const row = normalizeErrorParams(raw)
  // Errors with a return code such as nc-12 are left out here in any state.
  if (!row || row.return_code?.startsWith('nc-')) return
  const read = readServerError(row)
  const error = { ...read, message: read.message.trim() }

  if (state === 'connecting' || state === 'reconnecting') {
    // An error that is no handshake error yields no failure and is dropped without a line.
    const failure = handshakeError(error, isConnectingWithForum(session))
    if (failure) failConnect(session, failure)
    return
  }
  if (state !== 'connected' || suppressionsOf(session).count > 0) return

  const hasNoTargets = error.id === NO_WHISPER_TARGETS || /no whisper targets/i.test(error.message)
  // This has to come before the routine check, because 1804 is also in that list and would end
  // here untold.
  if (hasNoTargets) session.tab.whisperNoTargets.tell()
  if (hasNoTargets || isRoutine(error)) return
  if (error.id === ERROR_INSUFFICIENT_PERMISSIONS) {
    emitSound(session, 'error.insufficient_permissions')
    logInsufficientPermission(session, row)
    return
  }
  pushEvent(session, errorLine(error, row), 'error')
}

/**
 * Some answers are known by their text instead of their number. 1792 is routine only when it names
 * UnknownMediaChannel; otherwise it gets a line.
 */
function isRoutine({ id, message, extraMessage }: ServerError): boolean {
  return (
    ROUTINE_ERRORS.includes(id) ||
    (id === 1792 && /UnknownMediaChannel/i.test(extraMessage || message)) ||
    /no cached connection info|sql no modifications/i.test(message)
  )
}

function errorLine(error: ServerError, row: NotifyRow): string {
  const { id, message, extraMessage } = error
  if (id === 777 || /maxclient/i.test(message)) return t('channels.full')
  // A password error without a word like "invalid" asks for the password: "Channel needs a
  // password" gives passwordNeeded, "invalid channel password" gives passwordWrong.
  if ([781, 520, 768].includes(id) || isAboutPassword(message)) {
    return t(/invalid|wrong|bad/i.test(message) ? 'channels.passwordWrong' : 'channels.passwordNeeded')
  }
  const isAboutFile = id === 2051 || /file not found|invalid file path/i.test(message)
  const file = isAboutFile && describeMissingServerFile(row)
  const inOurWords = serverFailure(error)?.message
  // Text from serverFailure replaces the server's message and drops its extra text. A described
  // file takes the place of the extra text as well.
  const extra = !inOurWords && extraMessage && extraMessage !== message ? ` (${extraMessage})` : ''
  const reason = (inOurWords ?? (message || t('commandError.unknown'))) + (file ? ` — ${file}` : extra)
  return t('commandError.line', { id, reason })
}

function isAboutPassword(message: string): boolean {
  // Searching from the first "channel" is enough: if any "channel" stands before a "password", the
  // first one does too.
  const channelAt = message.search(/channel/i)
  // In one pattern, a long text with many channels would take minutes.
  return (
    /(?:invalid|wrong) password/i.test(message) ||
    (channelAt >= 0 && /password/i.test(message.slice(channelAt)))
  )
}
