import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { MOST_MESSAGE_CHARACTERS } from '@brondal/shared/chat/limits.ts'
import type { EventKind, EventLogLevel } from '@brondal/shared/event-log/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { inLogWords } from '../../i18n/log-words.ts'
import { logToFile } from '../../logging/log-file.ts'
import { createAllowance } from '../../protocol/allowance.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'

const REPEATED_ERROR_MS = 2_000
const REPEATED_CONNECTION_LINE_MS = 750

/** The short lines about what happens on the server and in the session. */
export function createEventLog({ connectionId, model, broadcast, service, followers }: SessionCore) {
  const isRepeatedError = repeatGuard(REPEATED_ERROR_MS)
  const isRepeatedConnectionLine = repeatGuard(REPEATED_CONNECTION_LINE_MS)
  // When a large server starts again, everybody comes at once.
  const hasRoom = createAllowance(1_000, 20)

  function write(given: string, level: EventLogLevel, kind?: EventKind, logged = given): void {
    const text = given.slice(0, MOST_MESSAGE_CHARACTERS)
    if (level === 'error' && isRepeatedError(text)) return
    const timestamp = Date.now()
    const id = `log-${timestamp}-${Math.random().toString(36).slice(2, 7)}`
    const line = { id, timestamp, text, level, kind }
    broadcast('connection.eventLogged', line)
    followers.tell('lineLogged', line)
    if (level === 'error' || level === 'warn') logToFile(level, `[verbindung ${connectionId}] ${logged}`)
  }

  return {
    pushEvent: (text, level, kind) => write(asPartOfLine(text), level, kind, inLogWords(text)),
    logSystem: (text, kind) => service.pushEvent(text, 'system', kind),
    pushConnectionLog(text, kind) {
      if (!isRepeatedConnectionLine(text) && hasRoom()) write(text, 'system', kind)
    },
    pushFailure(text, error, level = 'error') {
      service.pushEvent(t(text, { reason: errorMessage(error) }), level)
    },

    pushConnectServerMessages(serverProperties, serverName) {
      const { virtualserver_hostmessage = '', virtualserver_welcomemessage = '' } = serverProperties
      const showsHostMessage = parseInteger(serverProperties.virtualserver_hostmessage_mode, 0) !== 0
      const messages = [showsHostMessage ? virtualserver_hostmessage : '', virtualserver_welcomemessage]
      for (const message of messages.map((text) => text.trim()).filter(Boolean)) {
        write(message, 'info', 'server-message')
      }
      service.logSystem(t('log.connectedToServer', { server: serverName }), 'connected')
    },

    resolveChannelLogName: (channelId) => model.channelMap.get(channelId)?.name || `Channel ${channelId}`,
    isSelfInvoker({ invokerid }) {
      const invokerId = parseInteger(invokerid, 0)
      return invokerId > 0 && invokerId === service.ownClientId()
    },
  } satisfies SessionPart
}

/** Tells whether a line says again what the last one has just said. */
function repeatGuard(withinMs: number): (text: string) => boolean {
  let last = { text: '', at: 0 }
  return (text) => {
    const at = Date.now()
    if (text === last.text && at - last.at < withinMs) return true
    last = { text, at }
    return false
  }
}
