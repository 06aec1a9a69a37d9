import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { commandErrorId, wordsOfServer } from '../../protocol/errors.ts'

const FLOODING = [524, 3331]

/** The server has had enough for a while. */
export const isFloodError = (error: unknown): boolean =>
  FLOODING.includes(commandErrorId(error)) ||
  /flood ban|flooding too much|you are banned|antiflood/i.test(wordsOfServer(error))

const TEMPORARY = [
  ...['commandError.timeout', 'fileTransfer.timeout', 'fileTransfer.incomplete'],
  ...['ECONNREFUSED', 'ECONNRESET', 'ETIMEDOUT', 'ENOTFOUND', 'ENETUNREACH', 'EHOSTUNREACH', 'EPIPE'],
]

/** Another try may well succeed. */
export const isTemporary = (error: unknown): boolean =>
  TEMPORARY.includes(errorKey(error) ?? Object(error).code)
