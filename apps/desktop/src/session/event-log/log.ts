import { t } from '../../i18n/app-locale.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { parseInteger } from '../../protocol/values.ts'
import type { SessionCore } from '../core.ts'
import type { EventLogOperations } from '../operations.ts'

const REPEATED_ERROR_MS = 2_000
const REPEATED_CONNECTION_LINE_MS = 750

/** The short lines about what happens on the server and in the session. */
export function createEventLog({ model, broadcast, service }: SessionCore): EventLogOperations {
  const isRepeatedError = repeatGuard(REPEATED_ERROR_MS)
  const isRepeatedConnectionLine = repeatGuard(REPEATED_CONNECTION_LINE_MS)

  return {
    pushEvent(text, level) {
      if (level === 'error' && isRepeatedError(text)) return
      const timestamp = Date.now()
      const id = `log-${timestamp}-${Math.random().toString(36).slice(2, 7)}`
      broadcast('connection.eventLogged', { id, timestamp, text, level })
      service.emitEventLog(text, level)
    },
    logSystem: (text) => service.pushEvent(text, 'system'),
    pushConnectionLog(text) {
      if (!isRepeatedConnectionLine(text)) service.pushEvent(text, 'system')
    },
    pushFailure(prefix, error, level = 'error') {
      service.pushEvent(`${prefix}: ${errorMessage(error)}`, level)
    },

    pushConnectServerMessages(serverProperties, serverName) {
      const { virtualserver_hostmessage = '', virtualserver_welcomemessage = '' } = serverProperties
      const showsHostMessage = parseInteger(serverProperties.virtualserver_hostmessage_mode, 0) !== 0
      const messages = [showsHostMessage ? virtualserver_hostmessage : '', virtualserver_welcomemessage]
      for (const message of messages.map((text) => text.trim()).filter(Boolean)) {
        service.pushEvent(message, 'info')
      }
      service.logSystem(t('log.connectedToServer', { server: serverName }))
    },

    resolveChannelLogName: (channelId) => model.channelMap.get(channelId)?.name || `Channel ${channelId}`,
    isSelfInvoker({ invokerid }) {
      const invokerId = parseInteger(invokerid, 0)
      return invokerId > 0 && invokerId === service.ownClientId()
    },
  }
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
