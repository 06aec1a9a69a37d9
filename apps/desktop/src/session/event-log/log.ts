import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import type { EventKind, EventLogLevel } from '@brondal/shared/event-log/records.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import { inLogWords } from '../../i18n/log-words.ts'
import { logToFile } from '../../logging/log-file.ts'
import { createAllowance } from '../../protocol/allowance.ts'
import { errorMessage } from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionCore } from '../core.ts'
import { keptForTab } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'

const REPEATED_ERROR_MS = 2_000
const REPEATED_CONNECTION_LINE_MS = 750

const linesOf = keptForTab(() => ({
  isRepeatedError: repeatGuard(REPEATED_ERROR_MS),
  isRepeatedConnectionLine: repeatGuard(REPEATED_CONNECTION_LINE_MS),
  // When a large server starts again, everybody comes at once.
  hasRoom: createAllowance(1_000, 20),
}))

/** A line in the log. `kind` is what the line is about, where people can choose to be told of that. */
export function pushEvent(session: SessionCore, text: string, level: EventLogLevel, kind?: EventKind): void {
  write(session, asPartOfLine(text), level, kind, inLogWords(text))
}

export function logSystem(session: SessionCore, text: string, kind?: EventKind): void {
  pushEvent(session, text, 'system', kind)
}

/** The text finds the error's message as `reason`. */
export function pushFailure(
  session: SessionCore,
  text: TextKey,
  error: unknown,
  level: EventLogLevel = 'error',
): void {
  pushEvent(session, t(text, { reason: errorMessage(error) }), level)
}

/** A line that may name clients by their links. What others wrote goes into it as `asPartOfLine`. */
export function pushConnectionLog(session: SessionCore, text: string, kind?: EventKind): void {
  const { isRepeatedConnectionLine, hasRoom } = linesOf(session)
  if (!isRepeatedConnectionLine(text) && hasRoom()) write(session, text, 'system', kind)
}

/** What the server says to everybody who comes. */
export function pushConnectServerMessages(
  session: SessionCore,
  serverProperties: NotifyRow,
  serverName: string,
): void {
  const { virtualserver_hostmessage = '', virtualserver_welcomemessage = '' } = serverProperties
  const showsHostMessage = parseInteger(serverProperties.virtualserver_hostmessage_mode, 0) !== 0
  const messages = [showsHostMessage ? virtualserver_hostmessage : '', virtualserver_welcomemessage]
  for (const message of messages.map((text) => text.trim()).filter(Boolean)) {
    write(session, message, 'info', 'server-message')
  }
  logSystem(session, t('log.connectedToServer', { server: serverName }), 'connected')
}

export function resolveChannelLogName({ channelMap }: SessionModel, channelId: bigint): string {
  return channelMap.get(channelId)?.name || `Channel ${channelId}`
}

/** `logged` is what the log file may say of it. */
function write(
  session: SessionCore,
  given: string,
  level: EventLogLevel,
  kind?: EventKind,
  logged = given,
): void {
  const text = given.slice(0, MOST_MESSAGE_CHARACTERS)
  if (level === 'error' && linesOf(session).isRepeatedError(text)) return
  const timestamp = Date.now()
  const id = `log-${timestamp}-${Math.random().toString(36).slice(2, 7)}`
  const line = { id, timestamp, text, level, kind }
  session.broadcast('connection.eventLogged', line)
  session.followers.tell('lineLogged', line)
  // What went wrong on a server also stands in the log file.
  if (level === 'error' || level === 'warn')
    logToFile(level, `[verbindung ${session.connectionId}] ${logged}`)
}

/** Tells whether a line says again what the last one has just said. */
function repeatGuard(withinMs: number): (text: string) => boolean {
  let last = { text: '', at: 0 }
  return (text) => {
    const at = performance.now()
    if (text === last.text && at - last.at < withinMs) return true
    last = { text, at }
    return false
  }
}
