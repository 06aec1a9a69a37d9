import { errorKey } from '@brondal/shared/errors/error-text.ts'
import { commandErrorId } from '../../protocol/errors.ts'

/** The last two are bans. */
const FLOODING = [524, 3329, 3331]

/** The server has had enough for a while. */
export const isFloodError = (error: unknown): boolean => FLOODING.includes(commandErrorId(error))

const TEMPORARY = [
  ...['commandError.timeout', 'fileTransfer.timeout', 'fileTransfer.incomplete'],
  ...['ECONNREFUSED', 'ECONNRESET', 'ETIMEDOUT', 'ENOTFOUND', 'ENETUNREACH', 'EHOSTUNREACH', 'EPIPE'],
]

/** Another try may well succeed. */
export const isTemporary = (error: unknown): boolean =>
  TEMPORARY.includes(errorKey(error) ?? Object(error).code)
