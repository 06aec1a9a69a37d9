import { t } from '../../i18n/app-locale.ts'
import {
  describeMissingServerFile,
  ERROR_INSUFFICIENT_PERMISSIONS,
  normalizeErrorParams,
} from '../../protocol/errors.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { readServerError, type ServerError, serverFailure } from '../../protocol/server-errors.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { handshakeError } from './handshake-errors.ts'

const NO_WHISPER_TARGETS = 1804
/** Answers that belong to the daily life of a connection. */
const ROUTINE_ERRORS = [0, 256, 795, 1281, 1282, 1283, 1795, 1796, NO_WHISPER_TARGETS, 4864]

/** The server's errors that answer none of the commands that we wait for. */
export function createCommandErrors({ model, service }: SessionCore) {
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
  } satisfies SessionPart
}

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
  if ([781, 520, 768].includes(id) || isAboutPassword(message)) {
    return t(/invalid|wrong|bad/i.test(message) ? 'channels.passwordWrong' : 'channels.passwordNeeded')
  }
  const isAboutFile = id === 2051 || /file not found|invalid file path/i.test(message)
  const file = isAboutFile && describeMissingServerFile(row)
  const inOurWords = serverFailure(error)?.message
  const extra = !inOurWords && extraMessage && extraMessage !== message ? ` (${extraMessage})` : ''
  const reason = (inOurWords ?? (message || t('commandError.unknown'))) + (file ? ` — ${file}` : extra)
  return t('commandError.line', { id, reason })
}

function isAboutPassword(message: string): boolean {
  const channelAt = message.search(/channel/i)
  // In one pattern, a long text with many channels would take minutes.
  return (
    /(?:invalid|wrong) password/i.test(message) ||
    (channelAt >= 0 && /password/i.test(message.slice(channelAt)))
  )
}
