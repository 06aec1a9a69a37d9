import {
  describeMissingServerFile,
  ERROR_INSUFFICIENT_PERMISSIONS,
  normalizeErrorParams,
} from '../../protocol/errors.ts'
import { readServerError, type ServerError } from '../../protocol/pending-commands.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import type { SessionCore } from '../core.ts'
import type { CommandErrorOperations } from '../operations.ts'
import { handshakeError } from './handshake-errors.ts'

const NO_WHISPER_TARGETS = 1804
/** Answers that belong to the daily life of a connection. */
const ROUTINE_ERRORS = [0, 256, 795, 1281, 1282, 1283, 1795, 1796, NO_WHISPER_TARGETS, 4864]

/** The server's errors that answer none of the commands that we wait for. */
export function createCommandErrors({ model, service }: SessionCore): CommandErrorOperations {
  return {
    handleCommandError(raw) {
      const row = normalizeErrorParams(raw)
      if (!row || row.return_code?.startsWith('nc-')) return
      const read = readServerError(row)
      const error = { ...read, message: read.message.trim() }

      if (model.state === 'connecting' || model.state === 'reconnecting') {
        const failure = handshakeError(error, service.isConnectingWithForum())
        if (failure) service.failConnect(failure)
        return
      }
      if (model.state !== 'connected' || service.areCommandErrorsSuppressed()) return

      const hasNoTargets = error.id === NO_WHISPER_TARGETS || /no whisper targets/i.test(error.message)
      if (hasNoTargets) service.emitWhisperNoTargets()
      if (hasNoTargets || isRoutine(error)) return
      if (error.id === ERROR_INSUFFICIENT_PERMISSIONS) {
        service.emitSound('error.insufficient_permissions')
        service.logInsufficientPermission(row)
        return
      }
      service.pushEvent(errorLine(error, row), 'error')
    },
  }
}

function isRoutine({ id, message, extraMessage }: ServerError): boolean {
  return (
    ROUTINE_ERRORS.includes(id) ||
    (id === 1792 && /UnknownMediaChannel/i.test(extraMessage || message)) ||
    /no cached connection info|sql no modifications/i.test(message)
  )
}

function errorLine({ id, message, extraMessage }: ServerError, row: NotifyRow): string {
  if (id === 777 || /maxclient/i.test(message)) return 'Maximale Client-Anzahl im Channel erreicht'
  if ([781, 520, 768].includes(id) || /channel.*password|(?:invalid|wrong) password/is.test(message)) {
    return `Channel-Passwort ${/invalid|wrong|bad/i.test(message) ? 'ist falsch' : 'erforderlich'}`
  }
  const isAboutFile = id === 2051 || /file not found|invalid file path/i.test(message)
  const file = isAboutFile && describeMissingServerFile(row)
  const text = message || (isAboutFile ? 'file not found' : 'Unbekannter Fehler')
  const extra = extraMessage && extraMessage !== text ? ` (${extraMessage})` : ''
  return `Fehler (${id}): ${text}${file ? ` — ${file}` : extra}`
}
